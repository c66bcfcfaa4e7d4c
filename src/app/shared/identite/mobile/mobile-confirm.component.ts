import { Component, computed, inject, input, output } from '@angular/core';
import { CodeConfirmationComponent } from '../code-confirmation.component';
import { LexivoDirective, TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { isDom } from './numero';
import { IndividuState, lireCoordonnee } from '@app/core/individu';
import { Store } from '@ngxs/store';

/** Confirms a new mobile number with the code that was sent there. What it contains stands above its button. */
@Component({
  selector: 'app-mobile-confirm',
  imports: [CodeConfirmationComponent, FormatPipe, LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'onboarding'">
    <div class="formulaire">
      @if (numero(); as numero) {
        <p>
          <trad
            [key]="'onboarding#phone.number.validate.' + (isDom(numero) ? 'from_dom_tom' : 'code.sent')"
            [interpolation]="{ numero: numero | format: 'telephone', indicatif: numero.slice(0, 4) }"
          />
        </p>
      }
      <app-code-confirmation
        confirms="mobile"
        [facultatif]="canBypassOnBoarding()"
        [suite]="suite()"
        (success)="success.emit()"
        (skip)="skip.emit()"
      >
        @if (canBypassOnBoarding()) {
          <p class="doux petit"><trad key="onboarding#phone.number.continue_without_code_expl" /></p>
        }
        <ng-content />
        <ng-content select="[retour]" ngProjectAs="[retour]" />
      </app-code-confirmation>
    </div>
  </ng-container>`,
})
export class MobileConfirmComponent {
  private readonly individu = inject(Store).selectSignal(IndividuState.individu);

  /** The saver may go on without a code. */
  readonly canBypassOnBoarding = input(false);
  /** What became of another request. */
  readonly suite = input('');
  readonly success = output();
  readonly skip = output();

  protected readonly numero = computed(() => {
    const { valeur, isEnAttente } = lireCoordonnee(this.individu(), 'mobile');
    return isEnAttente ? valeur : undefined;
  });
  protected readonly isDom = isDom;
}
