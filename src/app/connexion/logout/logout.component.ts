import { Component, ElementRef, inject } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { NavigationService } from '@app/core/app/navigation.service';
import { SessionService } from '@app/core/security';
import { TradComponent } from '@app/shared/texte';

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
    const elem = inject<ElementRef<Element>>(ElementRef).nativeElement;
    inject(AppProvider).tag.click({ elem, name: 'deconnexion', type: 'action', level2: '3' });
    inject(SessionService).logout(inject(NavigationService).state['comeBackTo']);
  }
}
