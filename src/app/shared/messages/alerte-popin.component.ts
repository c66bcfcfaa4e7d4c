import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TradComponent } from '../texte';
import { AlerteComponent } from './alerte.component';

/** A message that stands in front of the page until it is closed. */
@Component({
  selector: 'app-alert-popin-dialog',
  imports: [AlerteComponent, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title>{{ alerte.title }}</h2>
    <mat-dialog-content><app-alerte [alerte]="alerte" [isTitree]="false" /></mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class AlertePopinComponent {
  protected readonly alerte = inject<{ title: string; body: string }>(MAT_DIALOG_DATA);
}
