import { Directive, inject } from '@angular/core';
import { APP_PROVIDER } from '@app/app.model';

/** On an element that shows HTML from outside: its links open as the application wants. */
@Directive({ selector: '[appEventSSO]', host: { '(click)': 'app.doSso($event)' } })
export class EventSSODirective {
  protected readonly app = inject(APP_PROVIDER);
}
