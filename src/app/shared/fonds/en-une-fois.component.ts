import { Component, computed, input } from '@angular/core';
import { getEnUneFois, type Plan } from '@app/core/dispositifs';
import { TelephoneComponent } from '../messages/telephone.component';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** Before an annuity is asked for, which is final: what of these contracts could be paid at once. */
@Component({
  selector: 'app-en-une-fois',
  imports: [FormatPipe, TelephoneComponent, TradComponent],
  template: `@if (montant(); as montant) {
    <div class="message message--attention formulaire">
      <p>
        <trad key="ui.component.vers_retraite.en_une_fois" [interpolation]="{ montant: montant | format: 'amount' }" />
      </p>
      <p><app-telephone /></p>
    </div>
  }`,
  host: { style: 'display: contents' },
})
export class EnUneFoisComponent {
  readonly plans = input.required<readonly Plan[]>();
  protected readonly montant = computed(() => getEnUneFois(this.plans()));
}
