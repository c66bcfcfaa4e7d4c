import { inject, Injectable, InjectionToken } from '@angular/core';
import { Store } from '@ngxs/store';
import { IndividuState } from '../core/individu/individu.state';
import { AuthState } from '../core/security';

/** What a saver has to do at a first use, read from the saver record. */
@Injectable({ providedIn: 'root' })
export class OnboardingProviderImpl {
  private readonly store = inject(Store);

  isOnboarding(): boolean {
    const individu = this.store.selectSnapshot(IndividuState.individu);
    if (!individu) return false;
    const { individuProfilDto: profil, individuUserDto: user } = individu;
    const session = this.store.selectSnapshot(AuthState.authentication);
    return (
      !isAfter(user.dateAcceptationCGU, profil.dateDernierDepotCGU) ||
      (!!profil.flagAdresseMailObligatoire && !profil.email) ||
      !!profil.flagConfirmEmail ||
      (!!profil.flagTelPortableObligatoire && !profil.telPortable) ||
      !!profil.flagConfimTelPortable ||
      !user.estMotPassePersonnaliseUtilisateur ||
      (session?.isPwdSecure === false && !session.agentCloneur)
    );
  }
}

/** Terms that were never published need no acceptance. */
const isAfter = (accepted?: string, published?: string) =>
  !published || (!!accepted && Date.parse(accepted) > Date.parse(published));

export const ONBOARDING_PROVIDER = new InjectionToken<OnboardingProviderImpl>('ONBOARDING_PROVIDER', {
  providedIn: 'root',
  factory: () => inject(OnboardingProviderImpl),
});
