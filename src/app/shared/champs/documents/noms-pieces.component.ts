import { Component, input } from '@angular/core';
import { LexivoDirective, TradComponent } from '../../texte';

/** Names supporting documents that are due, by their codes: those that others can stand for, together with these. */
@Component({
  selector: 'app-noms-pieces',
  imports: [LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'quor-core:base-juridique'">
    <ul>
      @for (code of codes(); track code) {
        <li>
          <trad [key]="PIECES + 'due.' + code" [fallback]="[PIECES + 'name.' + code, PIECES + 'autre']" />
        </li>
      }
    </ul>
  </ng-container>`,
})
export class NomsPiecesComponent {
  protected readonly PIECES = 'quor-core:base-juridique#piecesJustif.';
  readonly codes = input.required<readonly string[]>();
}
