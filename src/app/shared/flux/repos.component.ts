import { Component, inject } from '@angular/core';
import { SecurisationService } from './securisation/securisation.service';

/** What stands inside rests while something waits for its code. Links lead away, and give it up. */
@Component({
  selector: 'app-repos',
  template: `<fieldset role="none" [disabled]="securisation.isEnCours()"><ng-content /></fieldset>`,
  styles: `
    :host,
    fieldset {
      display: contents;
    }
  `,
})
export class ReposComponent {
  protected readonly securisation = inject(SecurisationService);
}
