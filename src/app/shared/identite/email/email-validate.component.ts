import { Component, input, output } from '@angular/core';
import { CodeConfirmationComponent } from '../code-confirmation.component';
import { LexivoComponent, TradComponent } from '../../texte';

/** Confirms a new e-mail address with the code that was sent there. What it contains stands above its button. */
@Component({
  selector: 'app-email-validate',
  imports: [CodeConfirmationComponent, LexivoComponent, TradComponent],
  template: `<lexivo ns="onboarding,profil"
    ><ng-template>
      <app-code-confirmation confirms="email" (success)="success.emit()">
        @if (isProfilContext()) {
          <p class="doux"><trad key="profil#ui.page.profil.mes_coordonnees.validate_later" /></p>
        }
        <ng-content />
        <ng-content select="[retour]" ngProjectAs="[retour]" />
      </app-code-confirmation> </ng-template
  ></lexivo>`,
})
export class EmailValidateComponent {
  /** Where the saver may also confirm later. */
  readonly isProfilContext = input(false);
  readonly success = output();
}
