/*
 * Shows a button that opens the message dialog and waits until it has closed. `repondA` decides
 * both the label and the data of the dialog: with a message it is a reply, without one a new
 * message. A caller that must act on the closing passes a function as `apres`.
 */
import { Component, inject, input } from '@angular/core';
import { type Message } from './messagerie.model';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { LexivoDirective, TradComponent } from '@app/shared/texte';

/** Opens a message to customer service: a new one, or the reply to one. */
@Component({
  selector: 'app-ecrire',
  imports: [CloneurPermDirective, LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'customer-service'">
    <button
      type="button"
      [class]="'bouton bouton--' + style()"
      [appCloneurPerm]="['ficheEgan.creerModifier']"
      (click)="open()"
    >
      <trad [key]="'customer-service#component.customer-service.messagerie.' + (repondA() ? 'reply' : 'new-message')" />
    </button>
  </ng-container>`,
  host: { style: 'display: contents' },
})
export class EcrireComponent {
  private readonly dialogs = inject(Dialogs);
  readonly repondA = input<Message>();
  readonly style = input<'fort' | 'clair'>('fort');
  /** Called when the dialog has closed, whether the message was sent or not. */
  readonly apres = input<() => void>();

  protected async open() {
    const dialog = import('./nouveau-message-dialog.component').then((m) => m.NouveauMessageDialogComponent);
    // With `disableClose`, neither Escape nor a click beside the dialog closes it over a
    // half-written message.
    await this.dialogs.open(dialog, {
      panelClass: ['mat-vek-dialog', 'mat-fullscreen-modal'],
      data: this.repondA(),
      disableClose: true,
    });
    // Read after the wait, so it is the function bound at the time of closing that runs.
    this.apres()?.();
  }
}
