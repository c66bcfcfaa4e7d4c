import { Component } from '@angular/core';
import { MobileConfirmComponent } from '@app/shared/identite/mobile/mobile-confirm.component';
import { TradComponent } from '@app/shared/texte';
import { CadreEtapeComponent } from './cadre-etape.component';

/** The code that was sent to the mobile number. An SMS that never comes keeps nobody out. */
@Component({
  selector: 'app-onboarding-mobile-validate',
  imports: [CadreEtapeComponent, MobileConfirmComponent, TradComponent],
  template: `<app-cadre-etape
    #cadre
    etape="mobile-validate"
    tag="validation_mobile"
    titre="onboarding#phone.number.validate.titre"
  >
    <app-mobile-confirm
      class="carte"
      [canBypassOnBoarding]="true"
      (success)="cadre.continuer()"
      (skip)="cadre.plusTard()"
    />
    <p class="centre">
      <trad key="onboarding#phone.number.validate.code.notrecieved" /><br />
      <button type="button" class="bouton bouton--lien" (click)="cadre.ressaisir('mobile')">
        <trad key="onboarding#phone.number.validate.number.back" />
      </button>
    </p>
  </app-cadre-etape>`,
})
export class OnboardingMobileValidateComponent {}
