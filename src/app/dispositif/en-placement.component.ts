import { Component, computed, inject, input } from '@angular/core';
import { type Plan } from '@app/core/dispositifs';
import { getMontantEnRoute, getVersPlans } from '@app/core/operation/parts-demandees';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { TradComponent } from '@app/shared/texte';
import { DispositifsProvider } from './dispositif.provider';
import { MontantComponent } from './montant.component';

/** Beside what some plans of the card hold: what is sold, and will be placed there. */
@Component({
  selector: 'app-en-placement',
  imports: [DejaVenduComponent, MontantComponent, TradComponent],
  template: `@if (montant(); as montant) {
      <ul class="lignes">
        <li><trad key="ui.component.liste_avoirs.en_placement" /><app-montant [de]="montant" /></li>
      </ul>
    }
    <app-deja-vendu [enRoute]="[]" [isContrat]="isContrat()" />`,
})
export class EnPlacementComponent {
  private readonly provider = inject(DispositifsProvider);
  private readonly ordres = inject(EnCoursProvider);
  readonly plans = input.required<readonly Pick<Plan, 'idDispositif'>[]>();
  protected readonly montant = computed(() => getMontantEnRoute(getVersPlans(this.ordres.enRoute(), this.plans())));
  protected readonly isContrat = computed(() => this.ordres.isContratEnRoute([this.provider.carte()!]));
}
