/*
 * Runs a survey in a dialog, one question at a time. `commencer` fetches the questions, and
 * `continuer` takes each chosen value; the number of values kept is also the position of the
 * current question. The values go out in one call after the last question. `attente` marks a call
 * that is running, and `echec` how the last one failed.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Envois } from '@app/core/envoi';
import { MessagerieService } from './messagerie.service';
import { type QuestionEnquete } from './messagerie.model';
import { onAbandon } from '@app/shared/dialog/dialogs';
import { LexivoDirective, TradComponent } from '@app/shared/texte';

interface Enquete {
  enquete: string;
  /** The place for the answers. */
  reponse: string;
}

/** Asks the saver's opinion of an answer, question by question. All answers leave together, once. */
@Component({
  selector: 'app-enquete-dialog',
  imports: [LexivoDirective, MatDialogModule, TradComponent],
  templateUrl: './enquete-dialog.component.html',
})
export class EnqueteDialogComponent {
  private readonly messagerie = inject(MessagerieService);
  private readonly envois = inject(Envois);
  private readonly dialog = inject(MatDialogRef);
  private readonly data = inject<Enquete>(MAT_DIALOG_DATA);

  protected readonly questions = signal<QuestionEnquete[] | undefined>(undefined);
  protected readonly valeurs = signal<(string | number)[]>([]);
  protected readonly choisi = signal<string | number | undefined>(undefined);
  protected readonly attente = signal(false);
  /**
   * Empty as long as nothing has failed; `inconnu` when it is not known whether the answers
   * arrived.
   */
  protected readonly echec = signal<'' | 'erreur' | 'inconnu'>('');
  protected readonly isFinie = signal(false);
  /**
   * With 2 values kept, the question at index 2 is shown, the third. Undefined until the questions
   * are there.
   */
  protected readonly question = computed(() => this.questions()?.[this.valeurs().length]);
  /**
   * Of 3 questions the last is reached with 2 values kept, as 2 + 1 = 3.
   */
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
        // Without questions there would be nothing to show and no last question to send from.
        if (!questions.length) this.dialog.close();
      },
      error: () => {
        this.attente.set(false);
        this.echec.set('erreur');
      },
    });
  }

  protected async continuer() {
    const valeur = this.choisi();
    // Compared with undefined because 0 can be a choice. The check of `attente` keeps a second
    // click from sending the answers twice.
    if (valeur === undefined || this.attente()) return;
    // The last value goes into this copy but not into `valeurs`: the last question stays current,
    // and another try after a failure builds the same list instead of adding the value twice.
    const valeurs = [...this.valeurs(), valeur];
    if (!this.isDerniere()) {
      this.valeurs.set(valeurs);
      this.choisi.set(undefined);
      return;
    }
    this.attendre();
    const issue = await this.envois.envoyer({
      envoyer: () => this.messagerie.repondre(this.data.reponse, valeurs),
      refus: [400, 404],
      lieu: '',
    });
    this.attente.set(false);
    // Only `accepte` ends the survey. A missing issue counts as an error.
    if (issue?.etat === 'accepte') this.isFinie.set(true);
    else this.echec.set(issue?.etat === 'inconnu' ? 'inconnu' : 'erreur');
  }

  private attendre() {
    this.attente.set(true);
    this.echec.set('');
  }
}
