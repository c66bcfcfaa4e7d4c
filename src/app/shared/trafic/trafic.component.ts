import { Component, input } from '@angular/core';
import { TradComponent } from '../lexivo';

export interface InfoTrafic {
  title: string;
  body: string;
  /** Title and body are translation keys. */
  key?: boolean;
}

/** A notice above a page: the state of the service, or an update of the application. */
@Component({
  selector: 'app-trafic',
  imports: [TradComponent],
  template: `
    <section class="message message--attention" role="status">
      <span>
        @if (info().key) {
          <strong><trad [key]="info().title" /></strong><br /><trad [key]="info().body" />
        } @else {
          <strong [innerHTML]="info().title"></strong>
          <span [innerHTML]="info().body"></span>
        }
      </span>
    </section>
  `,
})
export class TraficComponent {
  readonly info = input.required<InfoTrafic>();
}
