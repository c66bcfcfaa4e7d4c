import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MessagerieService } from './messagerie.service';
import { type Question } from './messagerie.model';
import { onAbandon } from '@app/shared/dialog/dialogs';
import { LexivoComponent, TradComponent } from '@app/shared/texte';

interface Enquete {
  enquete: string;
  /** The place for the answers. */
  reponse: string;
}

/** Some questions about an answer of customer service, one after the other. All answers leave together, once. */
@Component({
  selector: 'app-enquete-dialog',
  imports: [LexivoComponent, MatDialogModule, TradComponent],
  templateUrl: './enquete-dialog.component.html',
})
export class EnqueteDialogComponent {
  private readonly messagerie = inject(MessagerieService);
  private readonly dialog = inject(MatDialogRef);
  private readonly data = inject<Enquete>(MAT_DIALOG_DATA);

  protected readonly questions = signal<Question[] | undefined>(undefined);
  protected readonly valeurs = signal<(string | number)[]>([]);
  protected readonly choisi = signal<string | number | undefined>(undefined);
  protected readonly attente = signal(false);
  protected readonly failed = signal(false);
  protected readonly isFinie = signal(false);
  protected readonly question = computed(() => this.questions()?.[this.valeurs().length]);
  protected readonly isDerniere = computed(() => this.valeurs().length + 1 === this.questions()?.length);

  constructor() {
    // The saver owes no answer.
    onAbandon(this.dialog).subscribe(() => this.dialog.close());
  }

  protected commencer() {
    this.attendre();
    this.messagerie.getQuestions(this.data.enquete).subscribe({
      next: (questions) => {
        this.attente.set(false);
        this.questions.set(questions);
        if (!questions.length) this.dialog.close();
      },
      error: () => this.echouer(),
    });
  }

  protected continuer() {
    const valeur = this.choisi();
    if (valeur === undefined || this.attente()) return;
    const valeurs = [...this.valeurs(), valeur];
    if (!this.isDerniere()) {
      this.valeurs.set(valeurs);
      this.choisi.set(undefined);
      return;
    }
    this.attendre();
    this.messagerie.repondre(this.data.reponse, valeurs).subscribe({
      next: () => this.isFinie.set(true),
      error: () => this.echouer(),
    });
  }

  private attendre() {
    this.attente.set(true);
    this.failed.set(false);
  }

  private echouer() {
    this.attente.set(false);
    this.failed.set(true);
  }
}
