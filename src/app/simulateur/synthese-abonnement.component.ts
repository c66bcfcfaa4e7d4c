import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { FactureAnalyseComponent } from './facture-analyse.component';
import { SimulateurProvider } from './simulateur.provider';

/** The subscription is there: what it costs, whether it was billed, and the way to the analysis. */
@Component({
  selector: 'app-synthese-abonnement',
  imports: [ChargeComponent, FactureAnalyseComponent, FormatPipe, RouterLink, TradComponent],
  template: `
    <app-charge [charger]="simulateur.charger">
      <ng-template>
        @if (simulateur.acces() === 'ouvert') {
          <section class="carte formulaire">
            <p class="message message--succes" role="status">
              <trad
                key="simulateur#ui.page.simulateur_retraite.synthese.abonne"
                [interpolation]="{ prix: simulateur.prix() | format: 'amount' }"
              />
            </p>
            <app-facture-analyse />
            @if (simulateur.failed()) {
              <p class="message message--erreur" role="alert">
                <trad key="simulateur#ui.page.simulateur_retraite.synthese.ferme" />
              </p>
            }
            <button
              type="button"
              class="bouton bouton--fort"
              [disabled]="simulateur.pending()"
              (click)="simulateur.ouvrir('NIVEAU_2')"
            >
              <trad key="simulateur#ui.page.simulateur_retraite.main_page.analyse.bouton_ouvert" />
            </button>
          </section>
        } @else {
          <p class="message message--info">
            <trad key="simulateur#ui.page.simulateur_retraite.synthese.sans_abonnement" />
          </p>
        }
        <a class="bouton bouton--clair" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      </ng-template>
    </app-charge>
  `,
  host: { class: 'colonne' },
})
export class SyntheseAbonnementComponent {
  protected readonly simulateur = inject(SimulateurProvider);
}
