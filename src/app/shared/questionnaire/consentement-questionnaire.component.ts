import { Component } from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { LexivoDirective, TradComponent } from '../texte';

/** Before the first question: what it is about, and whether the answers may be used. Closes with the saver's decision. */
@Component({
  selector: 'app-consentement-questionnaire',
  imports: [LexivoDirective, MatDialogModule, TradComponent],
  template: `<ng-container *lexivo="'profil-epargnant'">
    <h2 mat-dialog-title><trad key="profil-epargnant#ui.page.profil-epargnant.title1" /></h2>
    <mat-dialog-content>
      <strong><trad key="profil-epargnant#ui.page.profil-epargnant.questions" /></strong>
      <p class="doux">
        <trad key="profil-epargnant#ui.page.profil-epargnant.accessible" />&ngsp;
        <trad key="profil-epargnant#ui.page.profil-epargnant.temps" />
      </p>
      <p class="message message--info">
        <trad key="profil-epargnant#ui.page.profil-epargnant.consentement" />
      </p>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--clair" [mat-dialog-close]="false">
        <trad key="profil-epargnant#ui.page.profil-epargnant.jerefuse" />
      </button>
      <button type="button" class="bouton bouton--fort" [mat-dialog-close]="true">
        <trad key="profil-epargnant#ui.page.profil-epargnant.jaccepte" />
      </button>
    </mat-dialog-actions>
  </ng-container>`,
})
export class ConsentementQuestionnaireComponent {}
