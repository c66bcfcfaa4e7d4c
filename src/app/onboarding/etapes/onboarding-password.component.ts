import { Component, inject } from '@angular/core';
import { PasswordChangeComponent } from '@app/shared/identite/mot-de-passe/password-change.component';
import { TradComponent } from '@app/shared/texte';
import { CadreEtapeComponent } from './cadre-etape.component';
import { OnboardingProvider } from '../onboarding.provider';

/** A password of the saver's own, in place of a temporary or weak one. */
@Component({
  selector: 'app-create',
  imports: [CadreEtapeComponent, PasswordChangeComponent, TradComponent],
  template: `<app-cadre-etape
    #cadre
    etape="password"
    tag="personnalisation_mot_de_passe"
    titre="onboarding#password.title"
  >
    <p sousTitre><trad key="onboarding#password.text.securityintro" /></p>
    <p sousTitre class="doux"><trad key="onboarding#password.text.securityhelp" /></p>
    <app-password-change class="carte" [context]="contexte" (Success)="cadre.continuer()" />
  </app-cadre-etape>`,
})
export class OnboardingPasswordComponent {
  protected readonly contexte = inject(OnboardingProvider).contexte;
}
