import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TradComponent } from '@app/shared/texte';

/** Explains the purpose of a consent. */
@Component({
  selector: 'app-modal-help-consentement',
  imports: [MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="profil#ui.page.profil.consentement_help.ouvrir" /></h2>
    <mat-dialog-content>
      <p><trad [key]="'profil#ui.page.profil.consentement_help.' + nom + '_text'" /></p>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class AideConsentementComponent {
  protected readonly nom = inject<string>(MAT_DIALOG_DATA);
}
