import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TradComponent } from '../../texte';
import { ListeQuestionsComponent } from './liste-questions.component';

/** The questions of one topic, opened from a link in a page of the back end. */
@Component({
  selector: 'app-faq-dialog',
  imports: [ListeQuestionsComponent, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="ui.component.faq.titre" /></h2>
    <mat-dialog-content><app-liste-questions [type]="topic" /></mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class FaqDialogComponent {
  protected readonly topic = inject<string>(MAT_DIALOG_DATA);
}
