import { AsyncPipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type Alerte } from '@app/core/alerte';
import { TradComponent } from '../texte';
import { SanitizeHtmlPipe } from '../texte/sanitize-html.pipe';
import { AlerteComponent } from './alerte.component';
import { MessagesService } from './messages.service';

/** A message that stands in front of the page until it is closed. */
@Component({
  selector: 'app-alert-popin-dialog',
  imports: [AlerteComponent, AsyncPipe, SanitizeHtmlPipe, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title [innerHTML]="alerte.title | sanitizeHtml | async"></h2>
    <mat-dialog-content>
      <app-alerte [alerte]="alerte" [isTitree]="false" (click)="suivre($event.target)" />
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class AlertePopinComponent {
  private readonly messages = inject(MessagesService);
  protected readonly alerte = inject<Alerte>(MAT_DIALOG_DATA);

  protected suivre(cible: EventTarget | null) {
    if (cible instanceof Element && cible.closest('a')) this.messages.lire(this.alerte);
  }
}
