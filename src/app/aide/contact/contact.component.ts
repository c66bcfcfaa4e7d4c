/*
 * Shows the contact page: a navigation bar above the content named `contact`. The component keeps
 * no state and hands its page variables to `AppProvider` once, on creation.
 */
import { Component, inject } from '@angular/core';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { AppProvider } from '@app/core/app/app.provider';

/** Ways to reach us, also before the login. */
@Component({
  selector: 'app-contact',
  imports: [ContenuComponent, SubnavComponent],
  template: `
    <main class="page">
      <app-subnav [navInfo]="{ text: { key: 'ui.component.nav_header.nous_contacter' } }" />
      <app-contenu nom="contact" />
    </main>
  `,
  host: { style: 'display: contents' },
})
export class ContactComponent {
  constructor() {
    inject(AppProvider).setTc_vars({ name: 'contact_public', chapter1: '', level2: 4 });
  }
}
