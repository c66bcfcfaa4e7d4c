import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type Dette } from '@app/core/rachat';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** Creditors that a withdrawal pays first. */
@Component({
  selector: 'app-liste-dettes',
  imports: [FormatPipe, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="rachat#ui.page.rachat.dettes.titre" /></h2>
    <mat-dialog-content>
      <ul class="lignes">
        @for (dette of dettes; track $index) {
          <li>
            <span>
              {{ dette.nomCreancier }}<br />
              <span class="doux petit">{{ (dette.dateEcheance | format: 'date') ?? '-' }}</span>
            </span>
            <span class="montant">{{ dette.montant | format: 'amount' }}&nbsp;€</span>
          </li>
        }
      </ul>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ListeDettesComponent {
  protected readonly dettes = inject<Dette[]>(MAT_DIALOG_DATA);
}
