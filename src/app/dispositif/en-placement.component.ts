import { Component, computed, inject, input } from '@angular/core';
import { type Plan } from '@app/core/dispositifs';
import { getMontantEnRoute, getVersPlans } from '@app/core/operation/parts-demandees';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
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
  private readonly argent = inject(ArgentEnRouteProvider);
  readonly plans = input.required<readonly Pick<Plan, 'idDispositif'>[]>();
  protected readonly montant = computed(() => getMontantEnRoute(getVersPlans(this.argent.enRoute(), this.plans())));
  protected readonly isContrat = computed(() => this.argent.isContratEnRoute([this.provider.carte()!]));
}
