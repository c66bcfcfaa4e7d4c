import { Component } from '@angular/core';

/** A wait that holds the whole page. */
@Component({
  selector: 'app-spinner',
  template: `<span class="roue" role="progressbar" aria-label="..."></span>`,
  styles: `
    :host {
      position: fixed;
      inset: calc(50% - 35px) auto auto calc(50% - 35px);
      z-index: 3;
      display: grid;
      place-items: center;
      width: 70px;
      height: 70px;
      border-radius: 10px;
      background: var(--carte);
      box-shadow: var(--ombre);
    }
    .roue {
      font-size: 1.5rem;
    }
  `,
})
export class SpinnerComponent {}
