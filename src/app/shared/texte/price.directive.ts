import { Directive, effect, ElementRef, inject, input } from '@angular/core';
import { format } from '@app/core/utils/format';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';

/** A large amount in euros, its cents smaller: `<p appPrice [price]="total"></p>`. */
@Directive({ selector: '[appPrice]', host: { class: 'montant' } })
export class PriceDirective {
  readonly price = input<number | null>();

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const lng = inject(Store).selectSignal(LexivoState.activeLng);
    effect(() => {
      const amount = format(this.price(), 'amount', lng());
      if (!amount) return host.replaceChildren();
      const cents = document.createElement('small');
      cents.textContent = `${amount.slice(-3)}\u00a0€`;
      const vu = document.createElement('span');
      vu.setAttribute('aria-hidden', 'true');
      vu.append(amount.slice(0, -3), cents);
      // Heard in one piece, and no text of the page: who copies the amount has it once.
      const dit = document.createElement('span');
      dit.className = 'sr';
      dit.dataset.dit = `${amount}\u00a0€`;
      host.replaceChildren(vu, dit);
    });
  }
}
