import { Component, input } from '@angular/core';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** Under available money: what of it is on its way out. It is heard before the whole amount, which stands beside it. */
@Component({
  selector: 'app-deja-demande',
  imports: [FormatPipe, TradComponent],
  template: `@if (montant()) {
    <br />
    <span class="doux petit">
      <span class="sr" data-dit="("></span
      ><trad
        key="ui.component.liste_avoirs.deja_demande"
        [interpolation]="{ montant: montant() | format: 'amount' }"
      /><span class="sr" data-dit=")"></span>
    </span>
  }`,
})
export class DejaDemandeComponent {
  readonly montant = input.required<number>();
}
