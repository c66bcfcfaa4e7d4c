import { Component, ElementRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { Logout } from '@app/core/security';
import { Store } from '@ngxs/store';

/** Ends the session, then shows the login page. */
@Component({
  selector: 'app-logout',
  template: `<main class="page page--etroite">
    <h1>Déconnexion...</h1>
  </main>`,
})
export class LogoutComponent {
  constructor() {
    const router = inject(Router);
    const elem = inject<ElementRef<Element>>(ElementRef).nativeElement;
    inject(APP_PROVIDER).tag.click({ elem, name: 'deconnexion', type: 'action', level2: '3' });
    const comeBackTo: string | undefined = router.currentNavigation()?.extras.state?.['comeBackTo'];
    const extras = { queryParams: { logout: true }, replaceUrl: true, state: { expired: !!comeBackTo } };
    inject(Store)
      .dispatch(new Logout(comeBackTo))
      .subscribe(() => router.navigate(['/connexion'], extras));
  }
}
