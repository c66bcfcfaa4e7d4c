import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { type CredentialOrSMSCode } from '@app/core/security';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ETAPES } from '../arbitrage.provider';
import { ArbitrageProvider } from '../arbitrage.provider';

/** The last step: what will be done, what the saver agrees to, and the order leaves. */
@Component({
  selector: 'app-arbitrage-recap',
  imports: [AccordFondsComponent, EffetOrdreComponent, EnvoiComponent, FormatPipe, MessagesComponent, TradComponent],
  templateUrl: './arbitrage-recap.component.html',
})
export class ArbitrageRecapComponent {
  protected readonly provider = inject(ArbitrageProvider);
  protected readonly total = ETAPES;
  protected readonly tag = { name: 'recapitulatif', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly retour = computed(() => `/arbitrage/choix-cible/${this.provider.ciblesActives().at(-1)?.code}`);
  protected readonly effet = toSignal(this.provider.getEffetDate(), { initialValue: this.provider.effet() });
  protected readonly cibles = computed(() =>
    this.effet()
      .arrivees?.map(({ libelle }) => libelle)
      .join(', '),
  );

  protected readonly compris = signal<boolean | undefined>(false);
  protected readonly accepte = signal(false);
  protected readonly usPerson = signal(false);
  protected readonly raison = computed(() =>
    this.usPerson() || !this.provider.displayCheckUsPerson() ? '' : 'arbitrage#ui.page.arbitrage.raison.consentement',
  );
  protected readonly envoyer = (proof: CredentialOrSMSCode) => this.provider.postArbitrage(proof, this.effet());
}
