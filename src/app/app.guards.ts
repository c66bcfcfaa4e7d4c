import { inject, Injector } from '@angular/core';
import { type CanActivateChildFn, type CanActivateFn, RedirectCommand, Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { catchError, from, map, NEVER, of } from 'rxjs';
import { AlerteAcquittableRequest, AlerteState } from './core/alerte';
import { FluxState } from './core/flux';
import { IndividuRequest } from './core/individu/individu.actions';
import { IndividuState } from './core/individu/individu.state';
import { AppProvider } from './core/app/app.provider';
import { NavigationService } from './core/app/navigation.service';
import { isDejaVue, isDuNavigateur } from './core/app/page-quittee';
import { isDUnAutreEpargnant } from './core/app/page-session';
import { SessionService } from './core/security/session.service';
import { OnboardingProvider } from './onboarding/onboarding.provider';

declare global {
  /** The route with which the page was opened, "#" included, until a guard has met it. */
  var globalUrl: string | null | undefined;
}

/** What is mailed to who has lost a password, or an identifier. */
const LIEN_ENVOYE = /^\/connexion\/(pwd-reset\/|login-recovery\?)/;

/** The login pages are for those who are not logged in, and begin with a page of their own. */
export const hasNoSession: CanActivateFn = (_route, { url }) => {
  const app = inject(AppProvider);
  const router = inject(Router);
  if (app.isAuthenticated) {
    if (LIEN_ENVOYE.test(url)) app.showSnackBar({ message: 'ui.page.error.lien_connecte' });
    if (!router.navigated) return router.parseUrl(app.pageDemandee);
    // Back finds the home in the place of a login page.
    return isDuNavigateur(router) && router.parseUrl('/dashboard');
  }
  if (!inject(SessionService).hasEnded) return true;
  inject(NavigationService).restart(url);
  return NEVER;
};

/**
 * Lets a logged-in saver through, with the saver record at hand. Anybody else logs in first and comes back. The account of a
 * deceased saver opens for nobody.
 */
export const hasSession: CanActivateFn = (_route, { url }) => {
  const app = inject(AppProvider);
  const store = inject(Store);
  const router = inject(Router);
  const injector = inject(Injector);

  const deepLink = globalThis.globalUrl ?? '';
  globalThis.globalUrl = null;
  if (!app.isAuthenticated) {
    // The newest address counts, unless it is the home, where a login leads by itself. A page of a session that has ended,
    // found by Back, is for nobody else.
    if (url !== '/dashboard' && !isDejaVue(router)) app.setRedirectUrl(url);
    return router.parseUrl('/connexion');
  }
  // A link to an upgrade of the retirement simulator always passes through a new login. Its page, loaded anew, has no token.
  if (/simuler-retraite\/upgrade.*[?&]token=/.test(deepLink))
    return new RedirectCommand(router.parseUrl('/logout'), { state: { comeBackTo: url } });

  const paid = paymentReturn(deepLink);
  if (paid) return new RedirectCommand(router.parseUrl(paid), { replaceUrl: true });

  const unavailable = () =>
    new RedirectCommand(router.parseUrl('/indisponible'), { skipLocationChange: true, state: { url } });
  return store.dispatch(new IndividuRequest()).pipe(
    map(() => {
      const individu = store.selectSnapshot(IndividuState.individu);
      if (individu?.oppositionIndividu !== 'Decede') return individu ? true : unavailable();
      void fermerCompte(injector);
      return false;
    }),
    catchError(() => of(unavailable())),
  );
};

/** Ends the session at once, and tells whom to call. A phone does not open the account again by itself. */
async function fermerCompte(injector: Injector) {
  const fin = injector.get(SessionService).end();
  try {
    const { ConnexionProvider } = await import('./connexion/connexion.provider');
    await injector.get(ConnexionProvider).tellDeceased();
    await fin;
  } finally {
    injector.get(NavigationService).restart('/connexion?logout=true');
  }
}

/** A card payment returns to its page with the outcome, which is all that the page reads of the address. */
function paymentReturn(deepLink: string): string | undefined {
  const [path, query = ''] = deepLink.replace(/^#/, '').split('?');
  const status = new URLSearchParams(query).get('status');
  return status && query !== `status=${status}` ? `${path}?status=${encodeURIComponent(status)}` : undefined;
}

/** Back into pages that were opened for another saver leads home: they would show this one's money. */
export const isDuMemeEpargnant: CanActivateChildFn = () => {
  const router = inject(Router);
  return !isDUnAutreEpargnant(router, inject(Store)) || router.parseUrl('/dashboard');
};

/** Holds a saver whose first use is not finished on the pages that go through it. */
export const isOnboarded: CanActivateChildFn = (_route, { url }) => {
  const app = inject(AppProvider);
  const router = inject(Router);
  // Not a promise: a page that the saver has given up for the next one would be the one to come back to.
  return from(inject(OnboardingProvider).isOnboarding()).pipe(
    map((isOnboarding) => {
      if (!isOnboarding) return true;
      // Home is where the first use leads by itself.
      if (url !== '/dashboard') app.setRedirectUrl(url);
      return router.parseUrl('/accueil');
    }),
  );
};

/** Leads a saver to the alerts that must be read first, but never out of the middle of an order. */
export const hasReadAlertes: CanActivateChildFn = (_route, { url }) => {
  const app = inject(AppProvider);
  const store = inject(Store);
  const router = inject(Router);
  const getRubrique = (page: string) => page.split(/[/?]/)[1];
  const isSuite = !router.navigated || ['indisponible', getRubrique(url)].includes(getRubrique(router.url));
  const hasCommence = Object.values(store.selectSnapshot(FluxState.tous)).some((flux) => flux?.id && !flux.isLaisse);
  return store.dispatch(new AlerteAcquittableRequest()).pipe(
    map(() => {
      if (!store.selectSnapshot(AlerteState.stepsAcquittement)?.length || (isSuite && hasCommence)) return true;
      if (url !== '/dashboard') app.setRedirectUrl(url);
      return router.parseUrl('/alertes');
    }),
  );
};
