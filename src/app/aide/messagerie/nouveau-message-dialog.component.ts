/*
 * Lets the saver write a new message, or a reply when the dialog is opened with a Message as its
 * data. What is typed goes into a Flux draft, and the computed signals read category, subject and
 * text back from it. Sending hands Envois the request, a search among sent messages and the draft.
 * The outcome then decides: accepted clears the draft and closes the dialog, while a refusal or an
 * unclear end leaves it open.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { type Chercher, Envois, getRaison } from '@app/core/envoi';
import { Flux } from '@app/core/flux';
import { citer, getTexte } from './messages';
import { type Message } from './messagerie.model';
import { MessagerieService } from './messagerie.service';
import { onAbandon } from '@app/shared/dialog/dialogs';
import { SortEnvoiComponent } from '@app/shared/flux/sort-envoi.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { LexivoProvider } from '@vek/texts';
import { filter, map, of } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';

interface Brouillon {
  /**
   * The categoryId as text; it is turned back into a number on sending.
   */
  categorie: string;
  sujet: string;
  texte: string;
}

/** Writes to customer service. What was typed stays until the message was accepted. */
@Component({
  selector: 'app-nouveau-message-dialog',
  imports: [AttenteComponent, LexivoDirective, MatDialogModule, SortEnvoiComponent, TradComponent, TranslatePipe],
  templateUrl: './nouveau-message-dialog.component.html',
  styles: `
    textarea {
      width: 100%;
      min-height: 120px;
      resize: vertical;
      field-sizing: content;
    }
    .ancien {
      overflow-wrap: anywhere;
      white-space: pre-wrap;
    }
  `,
})
export class NouveauMessageDialogComponent {
  private readonly messagerie = inject(MessagerieService);
  private readonly envois = inject(Envois);
  private readonly app = inject(AppProvider);
  private readonly lexivo = inject(LexivoProvider);
  private readonly dialog = inject(MatDialogRef);
  /**
   * Null for a new message. The fields below read it while they are initialised, so it has to
   * stand above them.
   */
  protected readonly repondA = inject<Message | null>(MAT_DIALOG_DATA);

  /** A reply keeps the subject of what it answers. */
  protected readonly categories = rxResource({
    stream: () => (this.repondA ? of([]) : this.messagerie.getCategories()),
  });
  /**
   * The name ends in the id of the answered message, so each has a draft name of its own:
   * "message-42" for a reply to 42, "message-" for a new message.
   */
  protected readonly brouillon = new Flux<Brouillon>(`message-${this.repondA?.activityid ?? ''}`, {
    categorie: true,
    sujet: true,
    texte: false,
  });
  protected readonly categorie = computed(() => this.brouillon.reponses().categorie ?? '');
  /**
   * Empty while the categories load, after a failure, or when the chosen category is not among
   * them. Ids are compared as text, so "12" in the draft finds categoryId 12.
   */
  protected readonly sujets = computed(() => {
    if (!this.categories.hasValue()) return [];
    return this.categories.value().find(({ categoryId }) => String(categoryId) === this.categorie())?.subjects ?? [];
  });
  protected readonly sujet = computed(() => this.brouillon.reponses().sujet ?? '');

  protected readonly ancien = this.repondA && getTexte(this.repondA).trim();
  protected readonly texte = computed(() => this.brouillon.reponses().texte ?? '');
  /**
   * Blanks alone are no text. A new message also needs a subject; a reply brings its own.
   */
  protected readonly isComplet = computed(() => !!this.texte().trim() && (!!this.repondA || !!this.sujet()));
  protected readonly pending = signal(false);
  /** The reason of a refusal, which may be empty. */
  protected readonly refus = signal<string | undefined>(undefined);

  constructor() {
    // The saver knows by now that the last message has arrived.
    if (this.isArrive()) this.brouillon.recommencer();
    // Nothing is lost: no need to ask.
    onAbandon(this.dialog)
      .pipe(filter(() => !this.pending()))
      .subscribe(() => this.dialog.close());
  }

  protected isArrive() {
    return this.brouillon.isAccepte();
  }

  protected garder(brouillon: Partial<Brouillon>) {
    this.brouillon.repondre(brouillon);
  }

  /** Sent messages about the same subject. */
  protected readonly chercher: Chercher = () =>
    this.messagerie.getMessages('sent', 1).pipe(
      map(({ list }) => list.filter(({ subject }) => subject === this.getSujet())),
      map((memes) => memes.map(({ activityid }) => ({ idOpeInd: activityid }))),
    );

  /**
   * Used both for sending and by chercher, which looks for the same subject on the first page of
   * sent messages. If the two differed, a message that did arrive would not be found again.
   */
  private getSujet() {
    if (!this.repondA) return this.lexivo.translateKey(`egain:smb#subject.${this.sujet()}`);
    return (
      this.repondA.subject ||
      this.lexivo.translateKey('customer-service#component.customer-service.messagerie.no-subject')
    );
  }

  protected async envoyer() {
    if (!this.isComplet() || this.pending()) return;
    const { repondA } = this;
    // Built once before the wait, so typing meanwhile does not change what is sent.
    const message = {
      activityId: repondA?.activityid ?? null,
      smb: repondA?.boite ?? null,
      // A reply leaves with the message that it answers below it.
      content: this.texte() + (repondA ? citer(repondA) : ''),
      subject: this.getSujet(),
      categoryId: repondA ? null : Number(this.categorie()),
    };
    // Set before the wait: a second click returns at the guard above, and the dialog does not
    // close on abandon.
    this.pending.set(true);
    this.refus.set(undefined);
    const issue = await this.envois.envoyer({
      envoyer: () => this.messagerie.envoyer(message),
      chercher: this.chercher,
      refus: [400, 404],
      flux: this.brouillon,
      lieu: '/customerService/mailbox',
    });
    this.pending.set(false);
    // Undefined means no refusal and an empty string a refusal without a reason, so test for
    // undefined, not for emptiness.
    if (issue?.etat === 'refuse') this.refus.set(getRaison(issue.refus));
    if (issue?.etat !== 'accepte') return;
    // These ids have the form that chercher gives, so idOpeInd is an activityid. The service makes
    // its own record only where the post itself answers, not for a message found by the search.
    for (const { idOpeInd } of issue.traces ?? []) this.messagerie.accuserReception(idOpeInd);
    this.brouillon.recommencer();
    this.app.showSnackBar({
      message: 'customer-service#component.customer-service.messagerie.msg-sent',
      opts: { isFait: true },
    });
    // The result true tells the opener that a message was sent; giving up closes without a result.
    this.dialog.close(true);
  }

  /** Begins another message, with the text that may not have arrived. */
  protected reprendre() {
    // Read before the draft starts over. It stays empty if the message has arrived or isAilleurs
    // holds.
    const texte = this.isArrive() || this.brouillon.isAilleurs() ? {} : this.brouillon.reponses();
    this.brouillon.recommencer();
    this.brouillon.repondre(texte);
  }
}
