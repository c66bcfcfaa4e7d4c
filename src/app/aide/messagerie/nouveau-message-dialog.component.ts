import { type HttpErrorResponse } from '@angular/common/http';
import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Flux } from '@app/core/flux';
import { citer, isModifie } from './messages';
import { type Message } from './messagerie.model';
import { MessagerieService } from './messagerie.service';
import { onAbandon } from '@app/shared/dialog/dialogs';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { LexivoComponent, TradComponent, TranslatePipe } from '@app/shared/texte';
import { LexivoProvider } from '@vek/comp';
import { filter, of } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';

interface Brouillon {
  categorie: string;
  sujet: string;
  texte: string;
}

/** Writes to customer service. What was typed stays until the message was accepted. */
@Component({
  selector: 'app-nouveau-message-dialog',
  imports: [AttenteComponent, LexivoComponent, MatDialogModule, TradComponent, TranslatePipe],
  templateUrl: './nouveau-message-dialog.component.html',
  styles: `
    textarea {
      width: 100%;
      min-height: 220px;
      padding: var(--e3) var(--e4);
      border: 1px solid #8b95a2;
      border-radius: var(--rayon-petit);
      font: inherit;
      resize: vertical;
      field-sizing: content;
    }
  `,
})
export class NouveauMessageDialogComponent {
  private readonly messagerie = inject(MessagerieService);
  private readonly app = inject(AppProvider);
  private readonly lexivo = inject(LexivoProvider);
  private readonly dialog = inject(MatDialogRef);
  protected readonly repondA = inject<Message | null>(MAT_DIALOG_DATA);

  /** A reply keeps the subject of what it answers. */
  protected readonly categories = rxResource({
    stream: () => (this.repondA ? of([]) : this.messagerie.getCategories()),
  });
  private readonly brouillon = new Flux<Brouillon>(`message-${this.repondA?.activityid ?? ''}`, ['categorie', 'sujet']);
  protected readonly categorie = computed(() => this.brouillon.reponses().categorie ?? '');
  protected readonly sujets = computed(() => {
    if (!this.categories.hasValue()) return [];
    return this.categories.value().find(({ categoryId }) => String(categoryId) === this.categorie())?.subjects ?? [];
  });
  protected readonly sujet = computed(() => this.brouillon.reponses().sujet ?? '');

  /** A reply quotes the message that it answers, and is written above it. */
  protected readonly depart = this.repondA ? citer(this.repondA) : '';
  protected readonly texte = computed(() => this.brouillon.reponses().texte ?? this.depart);
  protected readonly isComplet = computed(
    () => isModifie(this.texte(), this.depart) && (!!this.repondA || !!this.sujet()),
  );
  protected readonly envoi = signal<'' | 'en-cours' | 'not-sent' | 'refused'>('');

  constructor() {
    // Nothing is lost: no need to ask.
    onAbandon(this.dialog)
      .pipe(filter(() => this.envoi() !== 'en-cours'))
      .subscribe(() => this.dialog.close());
  }

  protected garder(brouillon: Partial<Brouillon>) {
    this.brouillon.repondre(brouillon);
  }

  protected envoyer() {
    if (!this.isComplet() || this.envoi() === 'en-cours') return;
    this.envoi.set('en-cours');
    const { repondA } = this;
    this.messagerie
      .envoyer({
        activityId: repondA?.activityid ?? null,
        smb: repondA?.boite ?? null,
        content: this.texte(),
        subject: repondA?.subject ?? this.lexivo.translateKey(`egain:smb#subject.${this.sujet()}`),
        categoryId: repondA ? null : Number(this.categorie()),
      })
      .subscribe({
        next: () => {
          this.brouillon.recommencer();
          this.app.showSnackBar({
            message: `customer-service#component.customer-service.messagerie.msg-sent`,
            opts: { duration: 3000 },
          });
          this.dialog.close(true);
        },
        // Only the back end knows that it refused; anything else may have arrived.
        error: ({ status }: HttpErrorResponse) =>
          this.envoi.set(status >= 400 && status < 500 ? 'refused' : 'not-sent'),
      });
  }
}
