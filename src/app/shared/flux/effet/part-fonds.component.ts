import { Component, input } from '@angular/core';
import { type PartFonds } from '@app/core/flux';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

/** How much is sold or bought: its euros, with the share that was typed, else its parts, else its share of the whole. */
@Component({
  selector: 'app-part-fonds',
  imports: [FormatPipe, TradComponent],
  template: `@if (de().montant; as montant) {
      @if (isEstime()) {
        <trad key="ui.component.effet.environ" [interpolation]="{ montant: montant | format: 'amount' }" />
      } @else {
        {{ montant | format: 'amount' }}&nbsp;€
      }
      @if (de().part; as part) {
        <br /><span class="doux petit">{{ part | format: 'taux' }}</span>
      }
    } @else if (de().parts; as parts) {
      <trad key="ui.component.effet.parts" [interpolation]="{ parts: parts | format: 'nb_parts' }" />
    } @else if (de().part; as part) {
      {{ part | format: 'taux' }}
    }`,
  host: { style: 'text-align: right' },
})
export class PartFondsComponent {
  readonly de = input.required<PartFonds>();
  /** Its price is still to come. */
  readonly isEstime = input<boolean>();
}
