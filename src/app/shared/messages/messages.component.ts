import { Component, input } from '@angular/core';
import { type Alerte } from '@app/core/alerte';
import { CarrouselComponent } from '../page/carrousel/carrousel.component';
import { AlerteComponent } from './alerte.component';

/** Messages side by side. Without any it takes no room. */
@Component({
  selector: 'app-messages',
  imports: [AlerteComponent, CarrouselComponent],
  template: `@if (messages()?.length) {
    <app-carrousel [slides]="messages()!" mots="_message"
      ><ng-template let-message><app-alerte class="carte" [alerte]="message" /></ng-template
    ></app-carrousel>
  }`,
  host: { style: 'display: contents' },
})
export class MessagesComponent {
  readonly messages = input<readonly Alerte[] | undefined>();
}
