import { Component, computed, input } from '@angular/core';
import { type Etat, getEtat } from '@app/core/operation/etat';
import { TradComponent } from '../texte';

const COULEURS: Partial<Record<Etat, string>> = {
  choix: 'attention',
  papiers: 'attention',
  terminee: 'succes',
  annulee: 'erreur',
};

/** Where an operation stands, in the same words everywhere: `<app-etat [statut]="operation.statut" />`. */
@Component({
  selector: 'app-etat',
  imports: [TradComponent],
  template: `<trad [key]="'ui.etat.' + connu()" />`,
  styles: `
    :host {
      --ton: var(--note);
      --fond: var(--note-pale);
      background: var(--fond);
      color: var(--ton);
    }
    :host(.attention) {
      --ton: var(--attention);
      --fond: var(--attention-pale);
    }
    :host(.succes) {
      --ton: var(--succes);
      --fond: var(--succes-pale);
    }
    :host(.erreur) {
      --ton: var(--erreur);
      --fond: var(--erreur-pale);
    }
  `,
  host: { '[class]': "'etiquette ' + couleur()" },
})
export class EtatComponent {
  /** As the back end names it. */
  readonly statut = input<string>();
  /** Known already, like that of a request which waits for papers. */
  readonly etat = input<Etat>();

  protected readonly connu = computed(() => this.etat() ?? getEtat(this.statut()));
  protected readonly couleur = computed(() => COULEURS[this.connu()] ?? '');
}
