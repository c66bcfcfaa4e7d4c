import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TradComponent } from '../../texte';
import { QuestionsFrequentesComponent } from './questions-frequentes.component';

/** The questions of one topic, opened from a link in a page of the back end. */
@Component({
  selector: 'app-faq-dialog',
  imports: [MatDialogModule, QuestionsFrequentesComponent, TradComponent],
  template: `
    <mat-dialog-content><app-questions-frequentes [type]="topic" [ouvert]="true" /></mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class FaqDialogComponent {
  protected readonly topic = inject<string>(MAT_DIALOG_DATA);
}
