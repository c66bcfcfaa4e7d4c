import { Component, ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { Logout } from '@app/core/security';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { AppProvider } from '@app/core/app/app.provider';

/** Ends the session, then shows the login page. */
@Component({
  selector: 'app-logout',
  imports: [TradComponent],
  template: `<main class="page page--etroite">
    <h1><trad key="ui.page.deconnexion" /></h1>
  </main>`,
})
export class LogoutComponent {
  constructor() {
    const router = inject(Router);
    const elem = inject<ElementRef<Element>>(ElementRef).nativeElement;
    inject(AppProvider).tag.click({ elem, name: 'deconnexion', type: 'action', level2: '3' });
    const comeBackTo: string | undefined = router.currentNavigation()?.extras.state?.['comeBackTo'];
    const extras = { queryParams: { logout: true }, replaceUrl: true, state: { expired: !!comeBackTo } };
    inject(Store)
      .dispatch(new Logout(comeBackTo))
      .pipe(takeUntilDestroyed())
      .subscribe(() => router.navigate(['/connexion'], extras));
  }
}
