import { Component, inject } from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { ConfigState } from '@app/core/config';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';

/** Says whom to call about the account of a saver who is recorded as deceased. */
@Component({
  selector: 'app-deceased-dialog',
  imports: [MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="connexion#ui.page.connexion.erreur.titre" /></h2>
    <mat-dialog-content><trad [key]="'connexion#connexion.erreur_dead1.' + tcc" /></mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class DeceasedDialogComponent {
  protected readonly tcc = inject(Store).selectSnapshot(ConfigState.config)?.tcc;
}
