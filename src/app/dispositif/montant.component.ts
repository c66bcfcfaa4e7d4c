import { booleanAttribute, Component, input } from '@angular/core';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';

/** An amount that may not be known: of a line, or the `total` of a page. */
@Component({
  selector: 'app-montant',
  imports: [FormatPipe, PriceDirective, TradComponent],
  template: `@if (de() === undefined) {
      <trad key="dispositif#ui.page.dispositif.montant_inconnu" />
    } @else if (total()) {
      <p class="montant--total" appPrice [price]="de()"></p>
    } @else {
      <span class="montant">{{ de() | format: 'amount' }}&nbsp;€</span>
    }`,
})
export class MontantComponent {
  readonly de = input(undefined, { transform: (montant?: number | null) => montant ?? undefined });
  readonly total = input(false, { transform: booleanAttribute });
}
