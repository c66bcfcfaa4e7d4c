import { Component, input } from '@angular/core';
import { AccordComponent } from '@app/shared/flux/accord.component';

/** The saver's consent, with what must be known before it inside. */
@Component({
  selector: 'app-accord-retrait',
  imports: [AccordComponent],
  template: `<section class="carte formulaire">
    <ng-content />
    <app-accord [texte]="'rachat#ui.page.rachat.validation.' + texte()" raison="rachat#ui.page.rachat.raison.accord" />
  </section>`,
})
export class AccordRetraitComponent {
  readonly texte = input<'accord' | 'accord_programme'>('accord');
}
