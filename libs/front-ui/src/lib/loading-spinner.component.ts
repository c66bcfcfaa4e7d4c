import { Component } from '@angular/core';

/** A wait inside a page. */
@Component({
  selector: 'ui-loading-spinner',
  template: `<span class="roue" role="progressbar" aria-label="..."></span>`,
  styles: `
    :host {
      display: block;
      margin-top: var(--e4);
      text-align: center;
    }
  `,
})
export class LoadingSpinnerComponent {}
