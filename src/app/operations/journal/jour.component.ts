import { Component, input, type TemplateRef } from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type Jour } from '../jours';

/** A day with what happened on it. It is drawn again only when something is added to it. */
@Component({
  selector: 'app-jour',
  imports: [FormatPipe, NgTemplateOutlet],
  template: `@if (jour().jour; as date) {
      <h2>{{ date | format: 'date' : 'fullDate' }}</h2>
    }
    <ul class="carte">
      @for (element of jour().elements; track element) {
        <li><ng-container [ngTemplateOutlet]="ligne()" [ngTemplateOutletContext]="{ $implicit: element }" /></li>
      }
    </ul>`,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e2);
      /* Days far off the screen are not laid out. */
      content-visibility: auto;
      contain-intrinsic-size: auto 160px;
    }
    h2 {
      font-size: var(--t-texte);
    }
    h2::first-letter {
      text-transform: uppercase;
    }
    .carte {
      padding: 0 var(--e4);
    }
    li + li {
      border-top: 1px solid var(--trait);
    }
  `,
})
export class JourComponent<T> {
  readonly jour = input.required<Jour<T>>();
  readonly ligne = input.required<TemplateRef<{ $implicit: T }>>();
}
