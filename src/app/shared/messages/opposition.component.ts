/*
 * Shows a warning with a phone number to call while the store says that withdrawals are blocked,
 * and renders nothing otherwise. It holds no state of its own: the `isRetraitBloque` selector
 * decides.
 */
import { Component, inject } from '@angular/core';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { Store } from '@ngxs/store';
import { TradComponent } from '../texte';
import { TelephoneComponent } from './telephone.component';

/** Says of money that it can't be withdrawn, where an opposition holds the account. */
@Component({
  selector: 'app-opposition',
  imports: [TelephoneComponent, TradComponent],
  template: `@if (isBloque()) {
    <div class="message message--attention">
      <span><trad key="ui.component.liste_avoirs.opposition" /><br /><app-telephone /></span>
    </div>
  }`,
  host: { style: 'display: contents' },
})
export class OppositionComponent {
  /**
   * Read as a signal, so the warning comes and goes with the store, without a reload of the page.
   */
  protected readonly isBloque = inject(Store).selectSignal(isRetraitBloque);
}
