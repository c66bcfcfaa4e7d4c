import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type Texte } from '@app/core/flux';
import { type Operation } from '@app/core/operation';
import { type Droit } from '@app/core/security';
import { type Interpolation } from '@vek/texts';
import { RappelChoixComponent } from '../operation/rappel-choix.component';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { TradComponent } from '../texte';

/** A question, as translation keys. Without one, the dialog is about giving up. */
export interface Validation {
  title: string;
  text: string;
  /** Values of the text. */
  interpolation?: Interpolation;
  /** What else follows from it. */
  suites?: readonly Texte[];
  /** What counts most, in bold. */
  accent?: string;
  confirm: string;
  /** "Retour" unless it says something else. */
  cancel?: string;
  /** An advisor confirms only with it. */
  droit?: Droit;
  /** The letter that stays without an answer. */
  lettre?: Operation;
}

export const ABANDON: Validation = {
  title: 'ui.component.abandon.title',
  text: 'ui.component.abandon.text',
  confirm: 'ui.button.abandon',
  cancel: 'ui.component.abandon.continuer',
};

/** Asks the saver to confirm. Closes with `true`, or with nothing. */
@Component({
  selector: 'app-validation-dialog',
  imports: [CloneurPermDirective, MatDialogModule, RappelChoixComponent, TradComponent],
  template: `
    <h2 mat-dialog-title><trad [key]="question.title" /></h2>
    <mat-dialog-content>
      <trad [key]="question.text" [interpolation]="question.interpolation" />
      @for (suite of question.suites; track $index) {
        <p><trad [key]="suite.key" [interpolation]="suite.interpolation" /></p>
      }
      @if (question.accent; as accent) {
        <p>
          <strong><trad [key]="accent" /></strong>
        </p>
      }
      @if (question.lettre; as lettre) {
        <div class="formulaire"><app-rappel-choix [operation]="lettre" /></div>
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--clair" mat-dialog-close>
        <trad [key]="question.cancel ?? 'ui.button.cancel'" />
      </button>
      <button
        type="button"
        class="bouton bouton--fort"
        [appCloneurPerm]="question.droit ? [question.droit] : []"
        [mat-dialog-close]="true"
      >
        <trad [key]="question.confirm" />
      </button>
    </mat-dialog-actions>
  `,
})
export class ValidationDialogComponent {
  protected readonly question = inject<Validation | null>(MAT_DIALOG_DATA) ?? ABANDON;
}
