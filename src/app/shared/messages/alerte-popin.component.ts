import { AsyncPipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type Alerte } from '@app/core/alerte';
import { TradComponent } from '../texte';
import { SanitizeHtmlPipe } from '../texte/sanitize-html.pipe';
import { AlerteComponent } from './alerte.component';

/** A message that stands in front of the page until it is closed. */
@Component({
  selector: 'app-alert-popin-dialog',
  imports: [AlerteComponent, AsyncPipe, SanitizeHtmlPipe, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title [innerHTML]="alerte.title | sanitizeHtml | async"></h2>
    <mat-dialog-content><app-alerte [alerte]="alerte" [isTitree]="false" /></mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class AlertePopinComponent {
  protected readonly alerte = inject<Alerte>(MAT_DIALOG_DATA);
}
