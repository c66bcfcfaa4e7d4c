import { afterNextRender, Component, computed, inject, Injector, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { NewDispositifRequest } from '@app/core/dispositifs';
import {
  getCleGenre,
  getCleLibelle,
  getTypePer,
  type Operation,
  type OperationPer,
  type OperationPerResume,
} from '@app/core/operation';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { IconeComponent } from '../../page/icone.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '../../texte';
import { DetailOperationComponent } from './detail-operation.component';
import { DetailsOperationsPelComponent } from './details-operations-pel.component';

export interface ModalOperationData {
  /** The record, or its id. */
  operation?: Operation | string;
  /** An operation of a retirement contract, as its list tells it. */
  per?: OperationPerResume;
}

interface Etage {
  operation: Operation | string;
  chargee?: Operation;
  /** How far the operation below was read. */
  haut: number;
}

/** An operation over the page from which it was opened. */
@Component({
  selector: 'app-modal-operation',
  imports: [
    DetailOperationComponent,
    DetailsOperationsPelComponent,
    IconeComponent,
    LexivoDirective,
    MatDialogModule,
    TradComponent,
    TranslatePipe,
  ],
  template: `<ng-container *lexivo="'journal,suivi'">
    @if (pile().length > 1) {
      <button type="button" class="bouton bouton--lien retour" data-retour (click)="revenir(contenu)">
        <app-icone nom="arrow_simple_prev.svg" /><trad key="ui.button.retour" />
      </button>
    }
    <div class="entete">
      <h2 mat-dialog-title #nom="matDialogTitle">
        <trad [key]="titre().cle" [fallback]="titre().mot || 'suivi#genre.autre'" />
      </h2>
      <button
        type="button"
        class="fermer"
        mat-dialog-close
        cdkFocusInitial
        [aria-label]="'ui.button.close' | translate"
      >
        <app-icone nom="close.svg" />
      </button>
    </div>
    <!-- Long ones scroll, also by keyboard where nothing in them can be pressed. -->
    <mat-dialog-content #contenu tabindex="0" role="region" [attr.aria-labelledby]="nom.id">
      @if (data.per; as per) {
        <app-details-operations-pel [op]="per" (chargee)="contrat.set($event)" />
      }
      @for (etage of pile(); track $index) {
        <app-detail-operation
          [style.display]="$last ? '' : 'none'"
          [operation]="etage.operation"
          (ouvrir)="ouvrirLiee($event, contenu)"
          (annulee)="dialog.close()"
          (chargee)="noter($index, $event)"
        />
      }
    </mat-dialog-content>
  </ng-container>`,
  styles: `
    .entete {
      display: flex;
      align-items: start;
      justify-content: space-between;
    }
    h2 {
      flex: 1;
      min-width: 0;
    }
    .retour {
      align-self: start;
      margin: var(--e3) var(--e5) 0;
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
  private readonly injector = inject(Injector);

  /** The operation, and linked ones over it, each opened from the one below. */
  protected readonly pile = signal<readonly Etage[]>(
    this.data.operation ? [{ operation: this.data.operation, haut: 0 }] : [],
  );
  protected readonly montree = computed(() => this.pile().at(-1)?.chargee);
  protected readonly contrat = signal<OperationPer | undefined>(undefined);
  /** The text that names it, and what stands in its place where there is none. */
  protected readonly titre = computed((): { cle: string; mot?: string } => {
    const [operation, contrat] = [this.montree(), this.contrat()];
    if (contrat) return getTypePer(contrat);
    return operation
      ? { cle: getCleLibelle(operation, 'details'), mot: getCleGenre(operation) }
      : { cle: 'journal#ui.page.journal.op.titre' };
  });

  constructor() {
    // The saver's plans name its money as the order did.
    optionnel(inject(Store).dispatch(new NewDispositifRequest())).pipe(takeUntilDestroyed()).subscribe();
    // Escape leaves it open, a click beside it does not.
    this.dialog
      .backdropClick()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.dialog.close());
  }

  protected noter(place: number, chargee: Operation) {
    this.pile.update((pile) => pile.map((etage, i) => (i === place ? { ...etage, chargee } : etage)));
  }

  protected ouvrirLiee(operation: Operation, contenu: HTMLElement) {
    this.pile.set([...this.pile(), { operation, haut: contenu.scrollTop }]);
    this.montrer(contenu, 0);
  }

  protected revenir(contenu: HTMLElement) {
    const { haut } = this.pile().at(-1)!;
    this.pile.set(this.pile().slice(0, -1));
    this.montrer(contenu, haut);
  }

  private montrer(contenu: HTMLElement, haut: number) {
    afterNextRender(
      () => {
        contenu.focus({ preventScroll: true });
        contenu.scrollTop = haut;
      },
      { injector: this.injector },
    );
  }
}
