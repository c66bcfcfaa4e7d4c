import { Component, input, model } from '@angular/core';
import { TradComponent } from '@app/shared/texte';

/** A question that is answered by yes or no, with what a yes entails. */
@Component({
  selector: 'app-question',
  imports: [TradComponent],
  template: `<fieldset class="champ">
    <legend>
      <trad [key]="question()" />
      @if (aide(); as aide) {
        <br /><span class="doux petit"><trad [key]="aide" /></span>
      }
    </legend>
    <div class="choix">
      @for (valeur of [true, false]; track valeur) {
        <label class="carte">
          <input type="radio" [name]="nom()" [checked]="valeur === reponse()" (change)="reponse.set(valeur)" />
          <span>
            <strong><trad [key]="'demande-rente#demande_rente.' + (valeur ? 'yes' : 'no')" /></strong>
            @if (valeur && reponse()) {
              <br /><span class="doux petit"><trad [key]="note()" /></span>
            }
          </span>
        </label>
      }
    </div>
  </fieldset>`,
})
export class QuestionComponent {
  readonly nom = input.required<string>();
  readonly question = input.required<string>();
  /** Who is to answer what. */
  readonly aide = input('');
  readonly note = input.required<string>();
  readonly reponse = model.required<boolean>();
}
