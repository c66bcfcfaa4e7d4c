import { Component, computed, input, linkedSignal } from '@angular/core';
import { AccordComponent } from '@app/shared/flux/accord.component';

/**
 * The saver's consent, with what must be known before it inside. `<app-accord-retrait #accord>…`, and `accord.raison()`
 * keeps the order back.
 */
@Component({
  selector: 'app-accord-retrait',
  imports: [AccordComponent],
  template: `<section class="carte formulaire">
    <ng-content />
    <app-accord [texte]="'rachat#ui.page.rachat.validation.' + texte()" [(donne)]="isDonne" />
  </section>`,
})
export class AccordRetraitComponent {
  /** The order that is agreed to: another one is agreed to anew. */
  readonly pour = input.required<unknown>();
  readonly texte = input<'accord' | 'accord_programme'>('accord');
  protected readonly isDonne = linkedSignal({ source: this.pour, computation: () => false });

  readonly raison = computed(() => (this.isDonne() ? '' : 'rachat#ui.page.rachat.raison.accord'));
}
