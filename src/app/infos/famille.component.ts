import { Component, model } from '@angular/core';
import { TradComponent } from '@app/shared/texte';

/** For a saver who has both: what the page is to speak of. */
@Component({
  selector: 'app-famille',
  imports: [TradComponent],
  template: `
    <button type="button" class="bouton bouton--clair" [attr.aria-pressed]="!isPel()" (click)="isPel.set(false)">
      <trad key="ui.component.apropos.vek" />
    </button>
    <button type="button" class="bouton bouton--clair" [attr.aria-pressed]="isPel()" (click)="isPel.set(true)">
      <trad key="ui.component.apropos.per" />
    </button>
  `,
  host: { class: 'boites' },
})
export class FamilleComponent {
  readonly isPel = model.required<boolean>();
}
