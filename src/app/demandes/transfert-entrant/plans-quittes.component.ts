import { Component, computed, input } from '@angular/core';
import { getSomme } from '@app/core/utils/money';
import { groupBy } from '@app/core/utils/lists';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type PlanQuitte } from './motifs';

/** The savings that a transfer takes along, and those that stay, by employer and plan. */
@Component({
  selector: 'app-plans-quittes',
  imports: [FormatPipe, TradComponent],
  template: `@for (liste of listes(); track liste.titre) {
    <section class="carte">
      <h2><trad [key]="'demande-transfert-entrant#ui.page.second_page.' + liste.titre" /></h2>
      <ul class="lignes">
        @for (plan of liste.plans; track $index) {
          <li>
            <span>
              {{ plan.libelle }}<br /><span class="doux petit">{{ plan.entreprise }}</span>
            </span>
            <strong>
              <trad key="ui.component.effet.environ" [interpolation]="{ montant: plan.montant | format: 'amount' }" />
            </strong>
          </li>
        }
      </ul>
    </section>
  }`,
  host: { style: 'display: contents' },
})
export class PlansQuittesComponent {
  readonly quittes = input.required<readonly PlanQuitte[]>();

  protected readonly listes = computed(() =>
    [
      { titre: 'quittes', plans: this.grouper('montant') },
      { titre: 'restes', plans: this.grouper('reste') },
    ].filter(({ plans }) => plans.length),
  );

  /** Pockets of one plan are one. */
  private grouper(quoi: 'montant' | 'reste') {
    const lignes = this.quittes().map((quitte) => ({ ...quitte.plan, montant: quitte[quoi] }));
    return Object.values(groupBy(lignes, 'codeDispositifMetier'))
      .map((poches) => ({
        libelle: poches[0].libelleDispositifMetier,
        entreprise: poches[0].nomEntreprise,
        montant: getSomme(poches.map(({ montant }) => montant)),
      }))
      .filter(({ montant }) => montant > 0);
  }
}
