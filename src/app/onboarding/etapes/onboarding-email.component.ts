import { Component, inject } from '@angular/core';
import { EmailComponent } from '@app/shared/identite/email/email.component';
import { TradComponent } from '@app/shared/texte';
import { OnboardingProvider } from '../onboarding.provider';
import { CadreEtapeComponent } from './cadre-etape.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** The saver's e-mail address: a first one, or the one that the employer gave. */
@Component({
  selector: 'app-onboarding-email',
  imports: [CadreEtapeComponent, EmailComponent, TradComponent],
  template: `<app-cadre-etape #cadre etape="email" tag="saisie_email" titre="onboarding#email.titre">
    <p sousTitre><trad key="onboarding#email.pourquoi" /></p>
    @if (!profil?.flagAdresseMailObligatoire && !profil?.email) {
      <p sousTitre class="doux"><trad key="onboarding#email.facultatif" /></p>
    }
    <app-email class="carte" [aCorriger]="aCorriger" (success)="cadre.continuer()" (skip)="cadre.plusTard()" />
  </app-cadre-etape>`,
})
export class OnboardingEmailComponent {
  protected readonly profil = inject(IndividuProvider).individu?.individuProfilDto;
  protected readonly aCorriger = inject(OnboardingProvider).aCorriger?.email ?? this.profil?.email;
}
