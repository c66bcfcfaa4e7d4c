import { Component, inject } from '@angular/core';
import { MobileChangeComponent } from '@app/shared/identite/mobile/mobile-change.component';
import { TradComponent } from '@app/shared/texte';
import { OnboardingProvider } from '../onboarding.provider';
import { CadreEtapeComponent } from './cadre-etape.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** The saver's mobile number: a first one, or the one on record. */
@Component({
  selector: 'app-onboarding-mobile',
  imports: [CadreEtapeComponent, MobileChangeComponent, TradComponent],
  template: `<app-cadre-etape
    #cadre
    etape="mobile"
    tag="saisie_mobile"
    [titre]="'onboarding#phone.' + (isConfirmMobile ? 'confirm.title' : 'title')"
  >
    <p sousTitre><trad [key]="'onboarding#phone.' + (isConfirmMobile ? 'confirm.why.text' : 'why.text')" /></p>
    @if (!isObligatoire && !profil?.telPortable) {
      <p sousTitre class="doux"><trad key="onboarding#phone.facultatif" /></p>
    }
    <app-mobile-change
      class="carte"
      [onboarding]="true"
      [originalNumberInfos]="numero"
      (success)="cadre.continuer()"
      (skip)="cadre.plusTard()"
    />
  </app-cadre-etape>`,
})
export class OnboardingMobileComponent {
  protected readonly profil = inject(IndividuProvider).individu?.individuProfilDto;

  private readonly saisie = inject(OnboardingProvider).aCorriger ?? this.profil;

  protected readonly numero = {
    indicatifTelPortable: `+${this.saisie?.indicatifTelPortable || '33'}`,
    telPortable: this.saisie?.telPortable,
  };
  protected readonly isConfirmMobile = !!this.profil?.flagConfimTelPortable && !!this.profil.telPortable;
  protected readonly isObligatoire = this.profil?.flagTelPortableObligatoire;
}
