import { Component, input } from '@angular/core';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** The day that a field was read as, where it is refused: the browser may have taken another one for it. */
@Component({
  selector: 'app-jour-lu',
  imports: [FormatPipe, TradComponent],
  template: `@if (jour()) {
    <trad key="ui.component.jour_lu" [interpolation]="{ jour: jour() | format: 'date' }" />&ngsp;
  }`,
})
export class JourLuComponent {
  readonly jour = input.required<string>();
}
