import { Component } from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { TradComponent } from '@app/shared/texte';

/** When retirement counts as reached. */
@Component({
  selector: 'app-retraite-atteinte',
  imports: [MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="versement#ui.page.versement.dispositifs.retraite.titre" /></h2>
    <mat-dialog-content>
      <p><trad key="versement#ui.page.versement.dispositifs.retraite.texte" /></p>
      <ul class="lignes">
        <li><trad key="versement#ui.page.versement.dispositifs.retraite.pension" /></li>
        <li><trad key="versement#ui.page.versement.dispositifs.retraite.age" /></li>
      </ul>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class RetraiteAtteinteComponent {}
