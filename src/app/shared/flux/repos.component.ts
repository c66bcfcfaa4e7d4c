import { Component, inject, input } from '@angular/core';
import { SecurisationService } from './securisation/securisation.service';

/**
 * What stands inside rests while something waits for its code, or while the page says so: what was pressed goes on with what
 * stands there. Links lead away, and give it up.
 */
@Component({
  selector: 'app-repos',
  template: `<fieldset class="repos" role="none" [disabled]="isAttendu() || securisation.isEnCours()">
    <ng-content />
  </fieldset>`,
  host: { style: 'display: contents' },
})
export class ReposComponent {
  protected readonly securisation = inject(SecurisationService);
  /** A press waits for its answer. */
  readonly isAttendu = input(false);
}
