import { AsyncPipe } from '@angular/common';
import { Component, input } from '@angular/core';
import { EventSSODirective } from '../directives/event-sso.directive';
import { BypassSanitizeHtmlPipe } from '../pipes/sanitize-html.pipe';

/** A message of the account keeper: a title, and a text whose links open as they should. */
@Component({
  selector: 'app-alerte',
  imports: [AsyncPipe, BypassSanitizeHtmlPipe, EventSSODirective],
  template: `
    @if (alerte().title) {
      <h2 [innerHTML]="alerte().title | sanitizeHtml | async"></h2>
    }
    <div class="texte" appEventSSO [innerHTML]="alerte().body | sanitizeHtml | async"></div>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--e2);
    }
  `,
})
export class AlerteComponent {
  readonly alerte = input.required<{ title: string; body: string }>();
}
