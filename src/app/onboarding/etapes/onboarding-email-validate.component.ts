import { Component, computed, inject } from '@angular/core';
import { CodeConfirmationComponent } from '@app/shared/identite/code-confirmation.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { CadreEtapeComponent } from './cadre-etape.component';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';

/** The code that was sent to the e-mail address. Nobody goes on without it where an address is mandatory. */
@Component({
  selector: 'app-onboarding-email-validate',
  imports: [CadreEtapeComponent, CodeConfirmationComponent, TelephoneComponent, TradComponent],
  template: `<app-cadre-etape
    #cadre
    etape="email-validate"
    tag="validation_email"
    titre="onboarding#email.validate.titre"
  >
    <p sousTitre><trad key="onboarding#email.validate.envoye" [interpolation]="{ email: email() }" /></p>
    <app-code-confirmation
      class="carte"
      confirms="email"
      [facultatif]="!isObligatoire()"
      (success)="cadre.continuer()"
      (skip)="cadre.plusTard()"
    >
      @if (!isObligatoire()) {
        <p class="doux petit"><trad key="onboarding#email.validate.sans_code" /></p>
      }
    </app-code-confirmation>
    <p class="centre">
      <trad key="onboarding#email.validate.rien_recu" /><br />
      <button type="button" class="bouton bouton--lien" (click)="cadre.ressaisir('email')">
        <trad key="onboarding#email.validate.changer" />
      </button>
    </p>
    <p class="centre"><app-telephone /></p>
  </app-cadre-etape>`,
})
export class OnboardingEmailValidateComponent {
  private readonly individu = inject(Store).selectSignal(IndividuState.individu);
  /** The one that waits for its code now. */
  protected readonly email = computed(() => this.individu()?.individuProfilDto.email);
  protected readonly isObligatoire = computed(() => !!this.individu()?.individuProfilDto.flagAdresseMailObligatoire);
}
