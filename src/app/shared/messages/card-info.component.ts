import { Component } from '@angular/core';

/** A framed piece of information: `<p header>` above, `<p body>` below. */
@Component({
  selector: 'app-card-info',
  template: `<section class="carte formulaire">
    <ng-content select="[header]" />
    <ng-content select="[body]" />
  </section>`,
  styles: `
    .carte {
      border-color: var(--note);
      background: var(--note-pale);
    }
  `,
})
export class CardInfoComponent {}
