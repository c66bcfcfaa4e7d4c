import { Component, computed, inject, signal } from '@angular/core';
import { TradComponent } from '@app/shared/texte';
import { RachatProvider } from './rachat.provider';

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
      <input type="checkbox" [checked]="isDonne()" (change)="isDonne.set($any($event.target).checked)" />
      <trad key="rachat#ui.page.rachat.validation.accord" />
    </label>
  </section>`,
})
export class AccordRetraitComponent {
  private readonly provider = inject(RachatProvider);
  protected readonly isDonne = signal(false);

  readonly raison = computed(() => {
    if (this.provider.isNonAutorise()) return 'rachat#ui.page.rachat.raison.conseiller';
    return this.isDonne() ? '' : 'rachat#ui.page.rachat.raison.accord';
  });
}
