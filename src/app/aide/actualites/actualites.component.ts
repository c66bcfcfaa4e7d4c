/*
 * Shows the news items held in the store. The template gives `load` to the charge component, and
 * draws the list from the store signal, not from what `load` returns. Nothing is sorted here: the
 * items appear in the order in which the state holds them.
 */
import { Component, inject } from '@angular/core';
import { ActualitesRequest, ActualitesState } from '@app/core/aide';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { ActualiteComponent } from './actualite.component';
import { AppProvider } from '@app/core/app/app.provider';

/** News of the account keeper, newest first. */
@Component({
  selector: 'app-actualites',
  imports: [ActualiteComponent, ChargeComponent, TradComponent],
  template: `
    <app-charge [load]="load"
      ><ng-template>
        @for (actualite of actualites(); track actualite.id) {
          <app-actualite [actualite]="actualite" />
        } @empty {
          <p class="carte"><trad key="actualites#ui.page.actualites.aucune" /></p>
        }
      </ng-template>
    </app-charge>
  `,
  host: { class: 'colonne' },
})
export class ActualitesComponent {
  private readonly store = inject(Store);
  protected readonly actualites = this.store.selectSignal(ActualitesState.actualites);
  /**
   * An arrow function, so that `this` stays bound when the template passes it on as a value.
   */
  protected readonly load = () => this.store.dispatch(new ActualitesRequest(true));

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'liste', chapter1: 'messages', level2: 5 });
  }
}
