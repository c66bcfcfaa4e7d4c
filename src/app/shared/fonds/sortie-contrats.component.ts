import { Component, computed, input } from '@angular/core';
import { type Carte, getRetraite, isToutEnRente } from '@app/core/dispositifs';
import { TradComponent } from '../texte';
import { PhraseRenteComponent } from './phrase-rente.component';

/** How retirement contracts are paid out, to who has nothing else: one day, or already. */
@Component({
  selector: 'app-sortie-contrats',
  imports: [PhraseRenteComponent, TradComponent],
  template: `
    @for (carte of enRente(); track carte.codeDispositifMetier) {
      <p><app-phrase-rente [date]="carte.dateRente" /></p>
    } @empty {
      <p><trad [key]="'ui.component.vers_retraite.contrat' + (isCapital() ? '_capital' : '')" /></p>
    }
  `,
  host: { class: 'colonne colonne--serree' },
})
export class SortieContratsComponent {
  readonly cartes = input<readonly Carte[]>([]);
  protected readonly enRente = computed(() => (isToutEnRente(this.cartes()) ? this.cartes() : []));
  /** All of it can be paid at once too. */
  protected readonly isCapital = computed(() => {
    const plans = this.cartes().flatMap(({ listeDispositifsDto }) => listeDispositifsDto);
    return plans.length > 0 && plans.every((plan) => getRetraite(plan) === 'capital');
  });
}
