import { Component, input } from '@angular/core';
import { type FondsOffert } from '@app/core/fonds';
import { TradComponent } from '../../texte';

/** Says that the employer tops up what goes into a fund; `montrerRegle` opens the rule. */
@Component({
  selector: 'app-abonde',
  imports: [TradComponent],
  template: `@if (fonds().isAbonde) {
    @if (montrerRegle(); as montrer) {
      <button type="button" class="bouton bouton--lien petit" (click)="montrer(fonds())">
        <trad key="ui.component.choix_fonds.regle" /><span class="sr">&nbsp;: {{ nom() }}</span>
      </button>
    } @else {
      <span class="petit"><trad key="ui.component.choix_fonds.abonde" /></span>
    }
  }`,
  host: { style: 'display: contents' },
})
export class AbondeComponent {
  readonly fonds = input.required<FondsOffert>();
  /** What it is called on the page. */
  readonly nom = input.required<string>();
  readonly montrerRegle = input<(fonds: Partial<FondsOffert>) => void>();
}
