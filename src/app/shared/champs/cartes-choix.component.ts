import { Component, input, model } from '@angular/core';
import { environment } from '@env';
import { type Interpolation } from '@vek/texts';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

export interface Choix {
  valeur: string;
  /** Translation key, or a text of the back end. */
  text: string;
  detail?: string;
  /** The values in that text. */
  valeurs?: Interpolation;
  /** What the saver should look at, as a translation key. */
  alerte?: string;
  /** In euros. */
  montant?: number;
  /** File name of an icon. */
  imageLink?: string;
  /** Why the saver can't have it, as a translation key. */
  blockProfilKey?: string;
}

/** Cards, of which the saver chooses one. */
@Component({
  selector: 'app-cartes-choix',
  imports: [FormatPipe, TradComponent],
  template: `
    @for (carte of choix(); track carte.valeur) {
      <label class="carte">
        <input
          type="radio"
          required
          aria-invalid="false"
          [name]="nom()"
          [disabled]="!!carte.blockProfilKey"
          [checked]="carte.valeur === choisi()"
          (change)="choisi.set(carte.valeur)"
        />
        @if (carte.imageLink) {
          <img [src]="icon + carte.imageLink" alt="" width="32" height="32" />
        }
        <span>
          <strong><trad [key]="carte.text" /></strong>
          @if (carte.detail; as detail) {
            <br /><span class="doux petit"><trad [key]="detail" [interpolation]="carte.valeurs" /></span>
          }
          @if (carte.blockProfilKey; as refus) {
            <br /><strong class="petit"><trad [key]="refus" /></strong>
          }
          @if (carte.alerte) {
            <br /><strong class="erreur petit"><trad [key]="carte.alerte" /></strong>
          }
        </span>
        @if (carte.montant !== undefined) {
          <strong class="montant">{{ carte.montant | format: 'amount' }}&nbsp;€</strong>
        }
      </label>
    }
  `,
  host: { class: 'choix', role: 'radiogroup', '[attr.aria-labelledby]': 'question()' },
})
export class CartesChoixComponent {
  readonly nom = input.required<string>();
  /** The id of the heading that asks; by itself that of the step. */
  readonly question = input('question');
  readonly choix = input.required<readonly Choix[]>();
  readonly choisi = model<string | undefined>();

  protected readonly icon = environment.path.icon;
}
