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
        <dt class="doux"><trad [key]="ligne.label" [interpolation]="ligne.interpolation" /></dt>
        <dd>
          @switch (ligne.format) {
            @case ('cle') {
              <trad [key]="'' + ligne.valeur" fallback="journal#ui.page.journal.op.autre" />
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
      margin: 0;
    }
    /* The words on one side, the figures in their column: below the words where they find no room beside them. */
    div {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      gap: 0 var(--e4);
      padding: var(--e2) 0;
    }
    div + div {
      border-top: 1px solid var(--trait);
    }
    dd {
      margin: 0 0 0 auto;
      overflow-wrap: anywhere;
      text-align: right;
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
