import { Component, computed, inject } from '@angular/core';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { FactureAnalyse } from './facture-analyse';
import { FactureAnalyseComponent } from './facture-analyse.component';
import { SimulateurProvider } from './simulateur.provider';

/** The subscription is there: what it costs, and the way to the analysis. */
@Component({
  selector: 'app-synthese-abonnement',
  imports: [ConfirmationComponent, FactureAnalyseComponent, FormatPipe, TradComponent],
  template: `@if (simulateur.flux.resultat(); as recu) {
    <app-confirmation
      sansMail
      aFaire
      [phrase]="{
        key: 'simulateur#ui.page.simulateur_retraite.synthese.phrase',
        interpolation: { prix: recu.effet.depart?.montant | format: 'amount' },
      }"
      [effet]="recu.effet"
      [references]="[]"
      [tag]="tag"
    >
      @if (payee(); as fin) {
        <p>
          <trad
            key="simulateur#ui.page.simulateur_retraite.synthese.paye"
            [interpolation]="{ date: fin | format: 'date' }"
          />
        </p>
      }
      <app-facture-analyse />
      @if (simulateur.failed()) {
        <p class="message message--erreur" role="alert">
          <trad key="simulateur#ui.page.simulateur_retraite.synthese.ferme" />
        </p>
      }
      <button
        action
        type="button"
        class="bouton bouton--fort"
        [disabled]="simulateur.pending()"
        (click)="simulateur.ouvrir('NIVEAU_2')"
      >
        <trad key="simulateur#ui.page.simulateur_retraite.main_page.analyse.bouton_ouvert" />
      </button>
    </app-confirmation>
  }`,
})
export class SyntheseAbonnementComponent {
  protected readonly simulateur = inject(SimulateurProvider);
  private readonly facture = inject(FactureAnalyse);
  protected readonly tag = { name: 'confirmation', chapter1: 'simuler_retraite', level2: 5 };
  /** The day until which the analysis is paid, unless its bill has failed. */
  protected readonly payee = computed(() => {
    const { statut, dateFinPeriode } = this.simulateur.analyse() ?? {};
    return statut && !this.facture.echec() ? dateFinPeriode : undefined;
  });

  constructor() {
    if (this.simulateur.isAOuvrir) this.simulateur.ouvrir('NIVEAU_2');
    this.simulateur.isAOuvrir = false;
  }
}
