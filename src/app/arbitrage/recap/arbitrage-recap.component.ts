import { Component, computed, inject } from '@angular/core';
import { employeurRejoint } from '@app/core/demandes';
import { plansTransferables } from '@app/core/demandes/plans-transferables';
import { DECLARATION_US } from '@app/core/individu';
import { EcheancesVenduesComponent } from '@app/shared/flux/effet/echeances-vendues.component';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { AccordComponent } from '@app/shared/flux/accord.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { DemandesInconnuesComponent } from '@app/shared/messages/demandes-inconnues.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { NoteArbitrageComponent } from '@app/shared/operation/note-arbitrage.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { ArbitrageProvider } from '../arbitrage.provider';

/** The last step: what will be done, what the saver agrees to, and the order leaves. */
@Component({
  selector: 'app-arbitrage-recap',
  imports: [
    AccordComponent,
    AccordFondsComponent,
    DemandesInconnuesComponent,
    EcheancesVenduesComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    MessagesComponent,
    NoteArbitrageComponent,
    TradComponent,
  ],
  templateUrl: './arbitrage-recap.component.html',
})
export class ArbitrageRecapComponent {
  private readonly store = inject(Store);
  protected readonly provider = inject(ArbitrageProvider);
  protected readonly tag = { name: 'recapitulatif', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly prevision = prevue(() => this.provider.prevoir());

  protected readonly rejoint = this.store.selectSignal(employeurRejoint);
  private readonly transferables = this.store.selectSignal(plansTransferables);
  /** Money stays in a plan that a transfer may empty. */
  protected readonly isQuittable = computed(() =>
    this.prevision()?.ordre.dispositifs.some(({ idCible }) =>
      this.transferables().some(({ idDispositif }) => idDispositif === idCible),
    ),
  );
  protected readonly declarationUs = DECLARATION_US;
}
