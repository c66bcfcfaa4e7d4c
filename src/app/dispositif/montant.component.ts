import { Component, input } from '@angular/core';
import { TradComponent } from '@app/shared/texte';
import { PriceDirective } from '@app/shared/texte/price.directive';

/** The amount of a page, or that it is not known. */
@Component({
  selector: 'app-montant',
  imports: [PriceDirective, TradComponent],
  template: `@if (de() === undefined) {
      <p><trad key="dispositif#ui.page.dispositif.montant_inconnu" /></p>
    } @else {
      <p class="montant--total" appPrice [price]="de()"></p>
    }`,
})
export class MontantComponent {
  readonly de = input(undefined, { transform: (montant?: number | null) => montant ?? undefined });
}
