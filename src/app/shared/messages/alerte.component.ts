import { AsyncPipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { type ClickTag } from '@app/core/atinternet';
import { EventSSODirective } from '../texte/event-sso.directive';
import { TagDirective } from '../page/tag.directive';
import { SanitizeHtmlPipe } from '../texte/sanitize-html.pipe';

/** A message of the account keeper: a title, and a text whose links open as they should. */
@Component({
  selector: 'app-alerte',
  imports: [AsyncPipe, SanitizeHtmlPipe, EventSSODirective, TagDirective],
  template: `
    @if (isTitree() && alerte().title) {
      <h2 [innerHTML]="alerte().title | sanitizeHtml | async"></h2>
    }
    <div appEventSSO [appAtTag]="tag()" [innerHTML]="alerte().body | sanitizeHtml | async"></div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e2);
    }
  `,
})
export class AlerteComponent {
  readonly alerte = input.required<{ title: string; body: string; codeMaquetteAlerte?: string }>();
  /** The title of the alert may stand above it already. */
  readonly isTitree = input(true);
  protected readonly tag = computed((): ClickTag => {
    const { title, codeMaquetteAlerte = title } = this.alerte();
    return { name: title.toLowerCase(), chapter1: codeMaquetteAlerte.toLowerCase(), type: 'action', level2: '1' };
  });
}
