import { Component, input } from '@angular/core';
import { LexivoComponent, TradComponent } from '../../texte';

/** Names supporting documents, by their codes. */
@Component({
  selector: 'app-noms-pieces',
  imports: [LexivoComponent, TradComponent],
  template: `<lexivo ns="quor-core:base-juridique"
    ><ng-template>
      <ul>
        @for (code of codes(); track code) {
          <li>
            <trad
              [key]="'quor-core:base-juridique#piecesJustif.name.' + code"
              fallback="quor-core:base-juridique#piecesJustif.autre"
            />
          </li>
        }
      </ul> </ng-template
  ></lexivo>`,
})
export class NomsPiecesComponent {
  readonly codes = input.required<readonly string[]>();
}
