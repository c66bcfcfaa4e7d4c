import { inject, Injectable } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type CanActivate,
  type CanActivateChild,
  type GuardResult,
  RedirectCommand,
  Router,
  type RouterStateSnapshot,
} from '@angular/router';
import { Store } from '@ngxs/store';
import { catchError, map, type Observable, of } from 'rxjs';
import { AlerteAcquittableRequest, AlerteState } from './core/alerte';
import { IndividuRequest } from './core/individu/individu.actions';
import { IndividuState } from './core/individu/individu.state';
import { AuthReinit, AuthState, SessionExpired } from './core/security';
import { AppProvider } from './core/app/app.provider';
import { OnboardingProvider } from './onboarding/onboarding.provider';

declare global {
  /** The route with which the page was opened, "#" included, until a guard has met it. */
  var globalUrl: string | null | undefined;
}

/** Tells the page frame what the opened route asks of it. */
function useNavigationData() {
  const app = inject(AppProvider);
  return (route: ActivatedRouteSnapshot): true => {
    const child = route.firstChild?.outlet === 'primary' ? route.firstChild : route;
    app.setNavigationData(child.data);
    return true;
  };
}

/** Lets a logged-in saver through, with the saver record at hand. Anybody else logs in first and comes back. */
@Injectable({ providedIn: 'root' })
export class AppGuard implements CanActivate {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly publish = useNavigationData();

  canActivate(route: ActivatedRouteSnapshot, { url }: RouterStateSnapshot): Observable<GuardResult> {
    const deepLink = globalThis.globalUrl ?? '';
    globalThis.globalUrl = null;
    // An upgrade of the retirement simulator always passes through a new login.
    const upgrade = deepLink.includes('simuler-retraite/upgrade');
    if (!this.app.isAuthenticated || upgrade) return this.login(url);

    const paid = paymentReturn(deepLink);
    if (paid) return of(new RedirectCommand(this.router.parseUrl(paid), { replaceUrl: true }));

    return this.store.dispatch(new IndividuRequest()).pipe(
      map(() => (this.store.selectSnapshot(IndividuState.individu) ? this.publish(route) : this.unavailable(url))),
      catchError(() => of(this.unavailable(url))),
    );
  }

  private login(comeBackTo: string) {
    const expired = !!this.store.selectSnapshot(AuthState.token);
    // A page that somebody already waits for stays the one to open.
    return this.store
      .dispatch(this.app.redirectUrl ? new AuthReinit() : new SessionExpired(comeBackTo))
      .pipe(map(() => new RedirectCommand(this.router.parseUrl('/connexion'), { state: { expired } })));
  }

  private unavailable(url: string) {
    return new RedirectCommand(this.router.parseUrl('/indisponible'), { skipLocationChange: true, state: { url } });
  }
}

/** A card payment returns to its page with the outcome, which is all that the page reads of the address. */
function paymentReturn(deepLink: string): string | undefined {
  const [path, query = ''] = deepLink.replace(/^#/, '').split('?');
  const status = new URLSearchParams(query).get('status');
  return status && query !== `status=${status}` ? `${path}?status=${encodeURIComponent(status)}` : undefined;
}

/** Holds a saver whose first use is not finished on the pages that go through it. */
@Injectable({ providedIn: 'root' })
export class AppOnBordingGuard implements CanActivateChild {
  private readonly app = inject(AppProvider);
  private readonly onboarding = inject(OnboardingProvider);
  private readonly router = inject(Router);
  private readonly publish = useNavigationData();

  async canActivateChild(route: ActivatedRouteSnapshot, { url }: RouterStateSnapshot): Promise<GuardResult> {
    if (!(await this.onboarding.isOnboarding())) return this.publish(route);
    // Home is where the first use leads by itself.
    if (url !== '/dashboard') this.app.setRedirectUrl(url);
    return this.router.parseUrl('/accueil');
  }
}

/** Holds a saver on the page of the alerts that must be read first. */
@Injectable({ providedIn: 'root' })
export class AlertAcquitteGuard implements CanActivateChild {
  private readonly store = inject(Store);
  private readonly router = inject(Router);

  canActivateChild(): Observable<GuardResult> {
    return this.store
      .dispatch(new AlerteAcquittableRequest())
      .pipe(
        map(
          () => !this.store.selectSnapshot(AlerteState.stepsAcquittement)?.length || this.router.parseUrl('/alertes'),
        ),
      );
  }
}

/** The login pages are for those who are not logged in. */
@Injectable({ providedIn: 'root' })
export class ConnexionGuard implements CanActivate {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly publish = useNavigationData();

  canActivate(route: ActivatedRouteSnapshot): GuardResult {
    if (!this.app.isAuthenticated) {
      // An expired session leaves nothing behind for the next login.
      if (this.store.selectSnapshot(AuthState.token)) this.store.dispatch(new AuthReinit());
      return this.publish(route);
    }
    return this.router.navigated ? false : this.router.parseUrl(this.app.pageDemandee);
  }
}

@Injectable({ providedIn: 'root' })
export class DefaultGuard implements CanActivate {
  private readonly publish = useNavigationData();

  canActivate(route: ActivatedRouteSnapshot): GuardResult {
    return this.publish(route);
  }
}
