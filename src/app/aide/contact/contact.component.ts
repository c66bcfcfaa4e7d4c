import { Component, inject } from '@angular/core';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { ContenuComponent } from '@app/shared/texte/contenu.component';

/** Whom to ask, also before the login. */
@Component({
  selector: 'app-contact',
  imports: [ContenuComponent, SubnavComponent],
  template: `
    <main class="page page--lecture">
      <app-subnav [navInfo]="{ text: { key: 'ui.component.nav_header.nous_contacter' } }" />
      <app-contenu nom="contact" />
    </main>
  `,
  host: { style: 'display: contents' },
})
export class ContactComponent {
  constructor() {
    inject(APP_PROVIDER).setTc_vars({ name: 'contact_public', chapter1: '', level2: 4 });
  }
}
