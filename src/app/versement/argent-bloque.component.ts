import { Component, input } from '@angular/core';
import { type getBlocageVersement } from '@app/core/versement';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** Until when new money in a plan is locked. */
@Component({
  selector: 'app-argent-bloque',
  imports: [FormatPipe, TradComponent],
  template: `
    @switch (jusque()) {
      @case ('retraite') {
        <trad key="versement#ui.page.versement.dispositifs.bloque_retraite" />
      }
      @case (undefined) {
        <trad key="versement#ui.page.versement.dispositifs.bloque" />
      }
      @default {
        <trad
          key="versement#ui.page.versement.dispositifs.bloque_jusque"
          [interpolation]="{ date: jusque() | format: 'date' }"
        />
      }
    }
  `,
})
export class ArgentBloqueComponent {
  readonly jusque = input.required<ReturnType<typeof getBlocageVersement>>();
}
