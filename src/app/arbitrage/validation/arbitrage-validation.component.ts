import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { type CredentialOrSMSCode } from '@app/core/security';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ARBITRAGE_PROVIDER, ETAPES } from '../arbitrage.provider';

/** The last step: consent, proof, submission. */
@Component({
  selector: 'app-arbitrage-validation',
  imports: [AccordFondsComponent, EnvoiComponent, FormatPipe, NgTemplateOutlet, TradComponent],
  templateUrl: './arbitrage-validation.component.html',
})
export class ArbitrageValidationComponent {
  protected readonly provider = inject(ARBITRAGE_PROVIDER);
  protected readonly total = ETAPES;
  protected readonly tag = { name: 'timeline', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly fonds = computed(() => this.provider.ventilation().flatMap(({ fonds }) => fonds));
  protected readonly terms = signal(false);
  protected readonly usPerson = signal(false);
  protected readonly raison = computed(() =>
    this.terms() && (this.usPerson() || !this.provider.displayCheckUsPerson())
      ? ''
      : 'arbitrage#ui.page.arbitrage.raison.consentement',
  );
  protected readonly envoyer = (proof: CredentialOrSMSCode) => this.provider.postArbitrage(proof);
}
