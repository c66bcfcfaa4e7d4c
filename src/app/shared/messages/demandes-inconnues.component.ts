import { Component, inject, input } from '@angular/core';
import { DemandesRequest, DemandesState } from '@app/core/demandes';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { InconnusComponent } from './inconnus.component';

/** Stands where something rests on the saver's requests, and says that they could not be loaded. Takes no room otherwise. */
@Component({
  selector: 'app-demandes-inconnues',
  imports: [InconnusComponent],
  template: `<app-inconnus [textes]="demandes() ? [] : [texte()]" (reessayer)="load()" />`,
  host: { style: 'display: contents' },
})
export class DemandesInconnuesComponent {
  private readonly store = inject(Store);
  protected readonly demandes = this.store.selectSignal(DemandesState.getDemandes);

  /** What can't be told without them, as a text's key. */
  readonly texte = input('ui.component.demandes_inconnues');

  protected load() {
    optionnel(this.store.dispatch(new DemandesRequest())).subscribe();
  }
}
