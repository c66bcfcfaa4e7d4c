import { Component, input } from '@angular/core';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { type LigneDetail } from './lignes-operation';

/** Labels with their values. */
@Component({
  selector: 'app-lignes-detail',
  imports: [FormatPipe, TradComponent],
  template: `<dl>
    @for (ligne of lignes(); track $index) {
      <div>
        <dt class="doux petit"><trad [key]="ligne.label" [interpolation]="ligne.interpolation" /></dt>
        <dd>
          @switch (ligne.format) {
            @case ('cle') {
              <trad [key]="'' + ligne.valeur" [fallback]="ligne.secours ?? 'journal#ui.page.journal.op.autre'" />
            }
            @case (undefined) {
              {{ ligne.valeur }}
            }
            @default {
              <span class="chiffre"
                >{{ ligne.valeur | format: ligne.format }}{{ ligne.unite ? ' ' + ligne.unite : '' }}</span
              >
            }
          }
        </dd>
      </div>
    }
  </dl>`,
  styles: `
    dl {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 150px), 1fr));
      gap: var(--e4);
      margin: 0;
    }
    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
    .chiffre {
      font-variant-numeric: tabular-nums;
      white-space: nowrap;
    }
  `,
})
export class LignesDetailComponent {
  readonly lignes = input.required<LigneDetail[]>();
}
