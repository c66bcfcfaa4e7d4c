import { Component, computed, input } from '@angular/core';
import { type Etat, getLigneEtat } from '@app/core/operation/etat';
import { TradComponent } from '../texte';

/** Where an operation stands, in the same words everywhere: `<app-etat [etat]="suivi.etat" />`. */
@Component({
  selector: 'app-etat',
  imports: [TradComponent],
  template: `<trad [key]="'ui.etat.' + etat()" />`,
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
  readonly etat = input.required<Etat>();

  protected readonly couleur = computed(() => getLigneEtat(this.etat()).ton ?? '');
}
