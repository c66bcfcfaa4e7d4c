/*
 * Shows the terms of use in a dialog, with the callback anchor passed along to the content
 * component. The values for the text are put together once, when the dialog is created.
 */
import { Component, inject } from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { ConfigState } from '@app/core/config';
import { TradComponent } from '@app/shared/texte';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { environment } from '@env';
import { Store } from '@ngxs/store';

/** The terms of use, opened where they speak of recorded calls. */
@Component({
  selector: 'app-conditions-dialog',
  imports: [ContenuComponent, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="callBack#ui.page.callBack.conditions" /></h2>
    <mat-dialog-content><app-contenu nom="cgu" ancre="callback" [donnees]="donnees" /></mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ConditionsDialogComponent {
  /**
   * A snapshot, so a later change of the configuration is not followed. It has to stand above
   * donnees, which reads it twice while being initialised; without a configuration the addresses
   * have no base.
   */
  private readonly kivBaseUrl = inject(Store).selectSnapshot(ConfigState.config)?.kivBaseUrl ?? '';
  protected readonly donnees = {
    kivBaseUrl: this.kivBaseUrl,
    authenticated: '',
    pathIcon: environment.path.icon,
    gestionCookie: 'd-none',
    isOnlyPel: 'd-none',
    isVekOrPel: '',
    pathDocumentsPer: `${this.kivBaseUrl}#guide-tarifaire-pel`,
  };
}
