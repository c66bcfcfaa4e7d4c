import { Component, computed, inject } from '@angular/core';
import { toTracePer } from '@app/core/envoi';
import { IndividuState } from '@app/core/individu';
import { OperationPerService } from '@app/core/operation';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { NoteArbitrageComponent } from '@app/shared/operation/note-arbitrage.component';
import { PartDeSortieComponent } from '@app/shared/operation/part-de-sortie.component';
import { AccuseReceptionMailComponent } from '@app/shared/identite/email/accuse-reception-mail.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { ArbitragePerProvider } from '../arbitrage-per.provider';

/** The last step: what will be done, consent, proof, submission. */
@Component({
  selector: 'app-pel-recap',
  imports: [
    AccordFondsComponent,
    AccuseReceptionMailComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FormatPipe,
    NoteArbitrageComponent,
    PartDeSortieComponent,
    TradComponent,
  ],
  templateUrl: './pel-recap.component.html',
})
export class PelRecapComponent {
  private readonly operations = inject(OperationPerService);
  private readonly idInd = inject(Store).selectSnapshot(IndividuState.individu)!.id;
  protected readonly provider = inject(ArbitragePerProvider);
  protected readonly tag = { name: 'recapitulatif', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly prevision = prevue(() => this.provider.prevoir());

  protected readonly raison = computed(() =>
    this.provider.email() ? '' : 'arbitrage#ui.page.arbitrage.pel.raison.email',
  );

  protected readonly chercher = () =>
    this.operations.getOperations(this.idInd, 0).pipe(map((operations) => operations.map(toTracePer)));
}
