import { Component, input } from '@angular/core';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

/** Which due dates give the money, where others of the fund give none: `echeances` of what leaves. */
@Component({
  selector: 'app-echeances-vendues',
  imports: [FormatPipe, TradComponent],
  template: `<trad key="ui.component.effet.echeances" />&ngsp;
    @for (jour of jours(); track jour) {
      @if (jour) {
        {{ jour | format: 'date' }}{{ $last ? '' : ', ' }}
      } @else {
        <trad key="ui.component.effet.deja_disponible" />{{ $last ? '' : ', ' }}
      }
    }`,
})
export class EcheancesVenduesComponent {
  readonly jours = input.required<readonly string[]>();
}
