import { Component } from '@angular/core';
import { TranslatePipe } from '../texte/translate.pipe';

/** A wait that holds the whole page. */
@Component({
  selector: 'app-spinner',
  imports: [TranslatePipe],
  template: `<span class="roue" role="progressbar" [attr.aria-label]="'ui.component.chargement' | translate"></span>`,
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
