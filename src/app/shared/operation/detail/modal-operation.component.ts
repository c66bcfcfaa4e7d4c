import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { getCleLibelle, type Operation, type OperationPerResume } from '@app/core/operation';
import { IconeComponent } from '../../page/icone.component';
import { LexivoComponent, TradComponent, TranslatePipe } from '../../texte';
import { DetailOperationComponent } from './detail-operation.component';
import { DetailsOperationsPelComponent } from './details-operations-pel.component';

export interface ModalOperationData {
  /** The record, or its id. */
  operation?: Operation | string;
  /** An operation of a retirement contract, as its list tells it. */
  per?: OperationPerResume;
}

/** An operation over the page from which it was opened. */
@Component({
  selector: 'app-modal-operation',
  imports: [
    DetailOperationComponent,
    DetailsOperationsPelComponent,
    IconeComponent,
    LexivoComponent,
    MatDialogModule,
    TradComponent,
    TranslatePipe,
  ],
  template: `<lexivo ns="journal,suivi"
    ><ng-template>
      <header>
        <h2 mat-dialog-title><trad [key]="titre()" [fallback]="'suivi#genre.' + (chargee()?.type ?? 'autre')" /></h2>
        <button
          type="button"
          class="fermer"
          mat-dialog-close
          cdkFocusInitial
          [aria-label]="'ui.button.close' | translate"
        >
          <app-icone nom="close.svg" />
        </button>
      </header>
      <!-- Long ones scroll, also by keyboard where nothing in them can be pressed. -->
      <mat-dialog-content #contenu tabindex="0">
        @if (data.per; as per) {
          <app-details-operations-pel [op]="per" />
        } @else if (operation(); as operation) {
          <app-detail-operation
            [operation]="operation"
            (ouvrir)="ouvrirLiee($event, contenu)"
            (annulee)="dialog.close()"
            (chargee)="chargee.set($event)"
          />
        }
      </mat-dialog-content> </ng-template
  ></lexivo>`,
  styles: `
    header {
      display: flex;
      align-items: start;
      justify-content: space-between;
    }
    h2 {
      flex: 1;
      min-width: 0;
    }
    .fermer {
      display: grid;
      place-items: center;
      flex: none;
      width: 48px;
      height: 48px;
      margin: var(--e3);
      border: 0;
      border-radius: 50%;
      background: none;
      color: var(--encre);
      cursor: pointer;
    }
  `,
})
export class ModalOperationComponent {
  protected readonly data = inject<ModalOperationData>(MAT_DIALOG_DATA);
  protected readonly dialog = inject(MatDialogRef);

  protected readonly operation = signal(this.data.operation);
  protected readonly chargee = linkedSignal<unknown, Operation | undefined>({
    source: this.operation,
    computation: () => undefined,
  });
  protected readonly titre = computed(() => {
    const { per } = this.data;
    if (per) return `suivi#genre.${per.codeRegroupementOperation}`;
    const operation = this.chargee();
    return operation ? getCleLibelle(operation, 'TALVIRE') : 'journal#ui.page.journal.op.titre';
  });

  constructor() {
    // Escape leaves it open, a click beside it does not.
    this.dialog
      .backdropClick()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.dialog.close());
  }

  /** Opens a linked operation in the place of this one. */
  protected ouvrirLiee(id: string, contenu: HTMLElement) {
    this.operation.set(id);
    contenu.focus();
    contenu.scrollTop = 0;
  }
}
