import { Location } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { AuthLoginSsoRequest } from '@app/core/security';
import { Store } from '@ngxs/store';
import { TradComponent } from '@app/shared/texte';
import { SpinnerComponent } from '@app/shared/page/spinner.component';
import { AppProvider } from '@app/core/app/app.provider';

/** Opens a session for a saver whom another site sends, and leads to the route that the site asked for. */
@Component({
  selector: 'app-sso-page',
  imports: [RouterLink, SpinnerComponent, TradComponent],
  template: `
    <div class="page page--etroite">
      @if (failed()) {
        <h1><trad key="ui.page.sso.title" /></h1>
        <p role="alert"><trad key="ui.page.sso.failed" /></p>
        <a class="bouton bouton--fort" routerLink="/connexion"><trad key="ui.page.sso.login" /></a>
      } @else {
        <h1>Connecting...</h1>
        <app-spinner />
      }
    </div>
  `,
})
export class SsoPageComponent {
  private readonly router = inject(Router);
  protected readonly failed = signal(false);

  constructor() {
    const { authToken, callbackUrl, loginClone } = inject(ActivatedRoute).snapshot.queryParams;
    const app = inject(AppProvider);
    const location = inject(Location);
    const goOn = () => this.router.navigateByUrl(decodeRoute(callbackUrl), { replaceUrl: true });
    if (!authToken) {
      if (app.isAuthenticated) goOn();
      else this.router.navigateByUrl('/');
      return;
    }
    inject(Store)
      .dispatch(new AuthLoginSsoRequest({ authToken, loginClone }))
      .subscribe({
        next: () => {
          // The token has served: a reload goes on with the session that it opened.
          location.replaceState('/sso', new URLSearchParams({ callbackUrl: callbackUrl ?? '' }).toString());
          goOn();
        },
        error: () => this.failed.set(true),
      });
  }
}

/** The other sites put Base64 into the address as it is, so that its "+" arrives as a space. */
function decodeRoute(callbackUrl = ''): string {
  try {
    return atob(callbackUrl.replaceAll(' ', '+')) || '/dashboard';
  } catch {
    return '/dashboard';
  }
}
