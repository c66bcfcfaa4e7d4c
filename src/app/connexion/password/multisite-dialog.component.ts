import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TradComponent } from '@app/shared/texte';

/** Says that the session goes on at the site that holds the account. */
@Component({
  selector: 'app-multisite-dialog',
  imports: [MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad [key]="'connexion#ui.page.connexion.modal.multisite.title' + suffix" /></h2>
    <mat-dialog-content>
      <trad
        [key]="'connexion#ui.page.connexion.modal.multisite.message' + suffix"
        [interpolation]="{ url: data.url }"
      />
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close>
        <trad key="connexion#ui.page.connexion.modal.multisite.bouton" />
      </button>
    </mat-dialog-actions>
  `,
})
export class MultisiteDialogComponent {
  protected readonly data = inject<{ url: string; isForbiddenMobileContext: boolean }>(MAT_DIALOG_DATA);
  protected readonly suffix = this.data.isForbiddenMobileContext ? '_mobile' : '';
}
