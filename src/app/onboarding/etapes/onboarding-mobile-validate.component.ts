import { Component } from '@angular/core';
import { MobileConfirmComponent } from '@app/shared/identite/mobile/mobile-confirm.component';
import { CadreEtapeComponent } from './cadre-etape.component';

/** The code that was sent to the mobile number. An SMS that never comes keeps nobody out. */
@Component({
  selector: 'app-onboarding-mobile-validate',
  imports: [CadreEtapeComponent, MobileConfirmComponent],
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
      (reenter)="cadre.ressaisir('mobile')"
    />
  </app-cadre-etape>`,
})
export class OnboardingMobileValidateComponent {}
