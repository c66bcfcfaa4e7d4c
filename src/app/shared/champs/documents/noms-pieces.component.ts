import { Component, input } from '@angular/core';
import { LexivoComponent, TradComponent } from '../../texte';

/** Names supporting documents that are due, by their codes: those that others can stand for, together with these. */
@Component({
  selector: 'app-noms-pieces',
  imports: [LexivoComponent, TradComponent],
  template: `<lexivo ns="quor-core:base-juridique"
    ><ng-template>
      <ul>
        @for (code of codes(); track code) {
          <li>
            <trad [key]="PIECES + 'due.' + code" [fallback]="[PIECES + 'name.' + code, PIECES + 'autre']" />
          </li>
        }
      </ul> </ng-template
  ></lexivo>`,
})
export class NomsPiecesComponent {
  protected readonly PIECES = 'quor-core:base-juridique#piecesJustif.';
  readonly codes = input.required<readonly string[]>();
}
