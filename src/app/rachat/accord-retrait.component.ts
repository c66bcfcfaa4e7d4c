import { Component, computed, input, linkedSignal } from '@angular/core';
import { TradComponent } from '@app/shared/texte';

/**
 * The saver's consent, with what must be known before it inside. `<app-accord-retrait #accord>…`, and `accord.raison()`
 * keeps the order back.
 */
@Component({
  selector: 'app-accord-retrait',
  imports: [TradComponent],
  template: `<section class="carte formulaire">
    <ng-content />
    <label class="case">
      <input
        type="checkbox"
        required
        aria-invalid="false"
        [checked]="isDonne()"
        (change)="isDonne.set($any($event.target).checked)"
      />
      <trad [key]="'rachat#ui.page.rachat.validation.' + texte()" />
    </label>
  </section>`,
})
export class AccordRetraitComponent {
  /** The order that is agreed to: another one is agreed to anew. */
  readonly pour = input.required<unknown>();
  readonly texte = input<'accord' | 'accord_programme'>('accord');
  protected readonly isDonne = linkedSignal({ source: this.pour, computation: () => false });

  readonly raison = computed(() => (this.isDonne() ? '' : 'rachat#ui.page.rachat.raison.accord'));
}
