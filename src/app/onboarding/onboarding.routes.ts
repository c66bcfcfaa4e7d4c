import { inject, type Type } from '@angular/core';
import { type CanActivateFn, Router, type Route, type Routes } from '@angular/router';
import { type EtapeOnboarding } from './etapes';
import { OnboardingCguComponent } from './etapes/onboarding-cgu.component';
import { OnboardingDevicesComponent } from './etapes/onboarding-devices.component';
import { OnboardingEmailValidateComponent } from './etapes/onboarding-email-validate.component';
import { OnboardingEmailComponent } from './etapes/onboarding-email.component';
import { OnboardingMobileValidateComponent } from './etapes/onboarding-mobile-validate.component';
import { OnboardingMobileComponent } from './etapes/onboarding-mobile.component';
import { OnboardingPasswordComponent } from './etapes/onboarding-password.component';
import { OnboardingTouchidComponent } from './etapes/onboarding-touchid.component';
import { OnboardingComponent } from './onboarding.component';
import { OnboardingProvider } from './onboarding.provider';

/** Opens a step whose turn has come; from any other address the saver is led there, or out. */
const garde: CanActivateFn = async ({ routeConfig, queryParamMap }) => {
  const provider = inject(OnboardingProvider);
  const router = inject(Router);
  const isOpen = await provider.canOpen(routeConfig?.path as EtapeOnboarding, !!queryParamMap.get('forceRedirect'));
  return isOpen || router.parseUrl(provider.suite);
};

const etape = (path: EtapeOnboarding, component: Type<unknown>): Route => ({
  path,
  component,
  canActivate: [garde],
  data: { title: 'ui.page.pagetitle.accueil' },
});

export const onboardingRoutes: Routes = [
  {
    path: '',
    component: OnboardingComponent,
    children: [
      { path: '', pathMatch: 'full', canActivate: [garde], children: [] },
      etape('cgu', OnboardingCguComponent),
      etape('password', OnboardingPasswordComponent),
      etape('email', OnboardingEmailComponent),
      etape('email-validate', OnboardingEmailValidateComponent),
      etape('mobile', OnboardingMobileComponent),
      etape('mobile-validate', OnboardingMobileValidateComponent),
      etape('touchid', OnboardingTouchidComponent),
      etape('devices', OnboardingDevicesComponent),
    ],
  },
];
