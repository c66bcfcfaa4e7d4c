import { Component, computed, inject, input } from '@angular/core';
import { DemandesState, isPourRente, isSortieContrat } from '@app/core/demandes';
import { Store } from '@ngxs/store';
import { DemandesInconnuesComponent } from '../messages/demandes-inconnues.component';
import { TradComponent } from '../texte';

/**
 * Money that moves in a retirement contract, or into it, while an open request takes that out. Requests do not tell their
 * contract. The flow loads them.
 */
@Component({
  selector: 'app-part-de-sortie',
  imports: [DemandesInconnuesComponent, TradComponent],
  template: `@if (demande(); as demande) {
      <p class="message message--info"><trad [key]="'ui.component.part_de_sortie.' + nom(demande)" /></p>
    } @else {
      <app-demandes-inconnues texte="ui.component.part_de_sortie.inconnu" />
    }`,
})
export class PartDeSortieComponent {
  /** New money, which may come too late. */
  readonly isVersement = input(false);
  private readonly ouvertes = inject(Store).selectSignal(DemandesState.getDemandes);
  protected readonly demande = computed(() => this.ouvertes()?.filter(isSortieContrat).at(-1));
  protected readonly nom = (demande: { type?: string }) =>
    isPourRente(demande) ? `rente${this.isVersement() ? '_versement' : ''}` : 'retrait';
}
