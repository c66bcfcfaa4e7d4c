import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { LexivoComponent } from '@app/shared/texte';

/** The steps of a first use open once their texts are there. */
@Component({
  selector: 'app-onboarding',
  imports: [LexivoComponent, RouterOutlet],
  template: `<lexivo ns="onboarding"
    ><ng-template><router-outlet /></ng-template
  ></lexivo>`,
})
export class OnboardingComponent {}
