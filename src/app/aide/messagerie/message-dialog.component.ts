/*
 * Shows one message with its documents. The opener hands over a reference, the box it was showing
 * and a callback. `message` loads the message and reports it through the callback; the text, the
 * right to reply and the documents all derive from `recu`, so documents are requested after the
 * message has arrived. `telecharger` fetches and hands over one document, and tells of problems in
 * a snack bar while the message stays open.
 */
import { AsyncPipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type Boite, type Message, type FichierMessage } from './messagerie.model';
import { MessagerieService } from './messagerie.service';
import { avecLignes, peutRepondreAuMessage } from './messages';
import { enregistrerFichier } from './fichiers';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { IconeComponent } from '@app/shared/page/icone.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { EventSSODirective } from '@app/shared/texte/event-sso.directive';
import { SanitizeHtmlPipe } from '@app/shared/texte/sanitize-html.pipe';
import { finalize, of, switchMap, tap } from 'rxjs';
import { EcrireComponent } from './ecrire.component';
import { AppProvider } from '@app/core/app/app.provider';
import { NavigationService } from '@app/core/app/navigation.service';

interface Ouvert {
  /**
   * Identifies the message by its own box; `boite` below is the box the page was showing when it
   * was opened.
   */
  ref: Pick<Message, 'activityid' | 'boite'>;
  boite: Boite;
  /** Told of the message once it is there, or known to be gone. */
  recu: (message?: Message) => void;
}

/** A message can be answered while it is new, and deleted afterwards: the dialog closes with `true` for that. */
@Component({
  selector: 'app-message-dialog',
  imports: [
    AsyncPipe,
    AttenteComponent,
    SanitizeHtmlPipe,
    CloneurPermDirective,
    EcrireComponent,
    EventSSODirective,
    IconeComponent,
    LexivoDirective,
    MatDialogModule,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './message-dialog.component.html',
  styles: `
    .brut {
      overflow-wrap: anywhere;
      white-space: pre-wrap;
    }
  `,
})
export class MessageDialogComponent {
  private readonly messagerie = inject(MessagerieService);
  private readonly app = inject(AppProvider);
  private readonly navigation = inject(NavigationService);
  private readonly ouvert = inject<Ouvert>(MAT_DIALOG_DATA);

  protected readonly message = rxResource({
    // The callback runs for a result, even an undefined one, but not for a failed request. The
    // opener then has no message and loads its list again.
    stream: () => this.messagerie.getMessage(this.ouvert.ref).pipe(tap((message) => this.ouvert.recu(message))),
  });
  /**
   * Asking first matters: `value()` throws when the resource is in its error state.
   */
  protected readonly recu = computed(() => (this.message.hasValue() ? this.message.value() : undefined));
  protected readonly html = computed(() => avecLignes(this.recu()?.htmlcontent));
  protected readonly pieces = rxResource({
    // Undefined while there is no message, which keeps the resource idle.
    params: () => this.recu(),
    // A message without attachments gets an empty list and costs no request.
    stream: ({ params }) => (params.numattachments ? this.messagerie.getPiecesJointes(params) : of([])),
  });
  /**
   * Needs the loaded message as well as the box, so it is false while loading and after a failure.
   */
  protected readonly peutRepondre = computed(() => {
    const message = this.recu();
    return !!message && peutRepondreAuMessage(message, this.ouvert.boite);
  });
  /** The saver could have answered it. */
  protected readonly isClos = computed(() => this.ouvert.boite === 'received' && !this.peutRepondre());

  /** The document that is on its way, by id. */
  protected readonly enRoute = signal('');

  /**
   * The steps depend on their order: `isAilleurs` is set once the content is there and before the
   * file is handed over, which on a phone opens the list of apps. `finalize` clears `enRoute`
   * after success and failure alike. Nothing ends the subscription with the dialog, so a download
   * goes on when the dialog is closed.
   */
  protected telecharger({ id, fileName }: FichierMessage) {
    this.app.oublierEchec();
    this.enRoute.set(id);
    this.messagerie
      .getPieceJointe(this.ouvert.ref, id)
      .pipe(
        tap(() => (this.navigation.isAilleurs = true)),
        switchMap((contenu) => enregistrerFichier(contenu, fileName)),
        finalize(() => this.enRoute.set('')),
      )
      .subscribe({
        // False means that the phone has no way to share the file. That is not an error of the
        // stream, so it gets a text of its own.
        next: (isRemis) => isRemis || this.dire('attachment-elsewhere'),
        error: () => this.dire('attachment-error'),
      });
  }

  private dire(texte: string) {
    this.app.showSnackBar({
      message: `customer-service#component.customer-service.messagerie.${texte}`,
      action: 'OK',
    });
  }
}
