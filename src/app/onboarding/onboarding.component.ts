import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { LexivoDirective } from '@app/shared/texte';
import { OnboardingProvider } from './onboarding.provider';

const CONSEILLER: Validation = {
  title: 'ui.component.conseiller.titre',
  text: 'ui.component.conseiller.texte',
  confirm: 'ui.component.conseiller.compte',
  cancel: 'ui.component.conseiller.rester',
};

/** The steps of a first use open once their texts are there. An advisor may leave them to the saver. */
@Component({
  selector: 'app-onboarding',
  imports: [LexivoDirective, RouterOutlet],
  template: `<ng-container *lexivo="'onboarding'"><router-outlet /></ng-container>`,
})
export class OnboardingComponent {
  private readonly provider = inject(OnboardingProvider);
  private readonly dialogs = inject(Dialogs);

  constructor() {
    if (this.provider.isAgentCloneur) this.demander();
  }

  private async demander() {
    if (!(await this.dialogs.open(ValidationDialogComponent, { data: CONSEILLER }))) return;
    this.provider.terminer();
    this.provider.continuer();
  }
}
