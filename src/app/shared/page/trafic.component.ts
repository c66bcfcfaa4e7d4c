import { Component, input } from '@angular/core';
import { type InfoTrafic } from '@app/core/app/app.model';
import { TradComponent } from '../texte';

/** A notice above a page: the state of the service, or an update of the application. */
@Component({
  selector: 'app-trafic',
  imports: [TradComponent],
  template: `
    <section class="message message--attention" role="status">
      <span class="texte">
        @if (info().key) {
          <strong><trad [key]="info().title" /></strong><br /><trad [key]="info().body" />
        } @else {
          <strong [innerHTML]="info().title"></strong><br /><span [innerHTML]="info().body"></span>
        }
      </span>
    </section>
  `,
})
export class TraficComponent {
  readonly info = input.required<InfoTrafic>();
}
