import { Component, input, model, output } from '@angular/core';
import { type IbanFlux } from '@app/core/individu';
import { LexivoComponent, TradComponent } from '../../texte';

/** Asks whether a new account is for one use only, or for both. */
@Component({
  selector: 'app-generalization-operation',
  imports: [LexivoComponent, TradComponent],
  template: `<lexivo ns="profil"
    ><ng-template>
      <form class="formulaire" (submit)="validate($event)">
        <fieldset class="champ">
          <legend class="sr"><trad key="profil#ui.page.profil.donnees_bancaires.modal.question" /></legend>
          @for (choix of [false, true]; track choix) {
            <label class="case">
              <input
                type="radio"
                name="generalization"
                [checked]="generalized() === choix"
                (change)="generalized.set(choix)"
              />
              <trad
                [key]="
                  'profil#ui.page.profil.donnees_bancaires.modal.' +
                  (choix ? 'generalisation_' : 'uniquement_') +
                  (ibanType() === 'VIR' ? 'vir' : 'prel')
                "
              />
            </label>
          }
        </fieldset>
        <div class="actions">
          <button type="button" class="bouton bouton--clair" [disabled]="pending()" (click)="back.emit()">
            <trad key="ui.button.precedent" />
          </button>
          <button class="bouton bouton--fort" [disabled]="pending()">
            @if (pending()) {
              <span class="roue" aria-hidden="true"></span>
            }
            <trad key="ui.button.continuer" />
          </button>
        </div>
      </form> </ng-template
  ></lexivo>`,
  styles: `
    .case {
      font-weight: 400;
    }
  `,
})
export class GeneralizationOperationComponent {
  /** The use that the account was entered for. */
  readonly ibanType = input<`${IbanFlux}`>();
  readonly pending = input(false);
  readonly generalized = model(false);
  readonly validationSuccess = output<boolean>();
  readonly back = output();

  protected validate(event: Event) {
    event.preventDefault();
    this.validationSuccess.emit(this.generalized());
  }
}
