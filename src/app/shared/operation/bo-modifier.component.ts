import { type HttpErrorResponse } from '@angular/common/http';
import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { ApresChangement } from '@app/core/app/apres-changement';
import { getPageBulletin } from '@app/core/operation/bulletin.model';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { type Operation, OperationService } from '@app/core/operation';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, of } from 'rxjs';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { LexivoComponent, TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { MessageSaisiePrimeComponent } from './message-saisie-prime.component';

/** The operation, or only its id. */
export interface BulletinAModifier {
  idOp?: string;
  currentDetail?: Operation;
}

/** Forms that are not about a bonus. */
const SANS_PRIME = ['ECHLEG', 'VVENT'];

/** Opens an answered option form again, once the saver knows what that means. */
@Component({
  selector: 'app-bo-modifier',
  imports: [
    CloneurPermDirective,
    FormatPipe,
    LexivoComponent,
    MatDialogModule,
    MessageSaisiePrimeComponent,
    TradComponent,
  ],
  templateUrl: './bo-modifier.component.html',
})
export class BoModifierComponent {
  private readonly data = inject<BulletinAModifier>(MAT_DIALOG_DATA);
  private readonly dialog = inject(MatDialogRef);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly operationService = inject(OperationService);
  private readonly apresChangement = inject(ApresChangement);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);

  protected readonly detail = signal(this.data.currentDetail);
  protected readonly concomitantes = signal<Operation[]>([]);
  protected readonly dispositifs = computed(() =>
    (this.plans() ?? []).filter(({ idEntreprise }) => idEntreprise === this.detail()?.idEnt),
  );
  protected readonly isPrime = computed(() => !SANS_PRIME.includes(this.detail()?.casDeGestion ?? ''));
  private readonly page = computed(() => {
    const detail = this.detail();
    return detail && getPageBulletin(detail);
  });
  /** A choice is never deleted where no other can be made. */
  protected readonly canModify = computed(() => !!this.page());
  protected readonly pending = signal(false);
  protected readonly error = signal<'chargement' | 'inconnu' | 'refus' | undefined>(undefined);

  constructor() {
    const { currentDetail, idOp } = this.data;
    if (currentDetail) this.loadPrime(currentDetail);
    else if (idOp) {
      this.operationService.getOperation(idOp).subscribe({
        next: (detail) => {
          this.detail.set(detail);
          this.loadPrime(detail);
        },
        error: () => this.error.set('chargement'),
      });
    }
  }

  /** What else may be touched, and what happens without a choice. The form can be opened without knowing it. */
  private loadPrime({ idOpeInd }: Operation) {
    if (!this.isPrime()) return;
    const concomitantes = this.operationService.getOperationsConcomitantes(idOpeInd).pipe(catchError(() => of([])));
    const plans = this.store.dispatch(new NewDispositifRequest()).pipe(catchError(() => of(undefined)));
    forkJoin([concomitantes, plans]).subscribe(([operations]) => this.concomitantes.set(operations));
  }

  protected confirm() {
    const detail = this.detail();
    if (!detail || !this.canModify() || this.pending()) return;
    const cas = detail.casDeGestion === 'ECHLEG' ? 'echeanceLegale' : undefined;
    this.pending.set(true);
    this.error.set(undefined);
    this.operationService.putRemiseEnCours(detail.idOpeInd, cas).subscribe({
      next: () => {
        this.dialog.close();
        this.apresChangement.recharger('operation');
        this.router.navigate(this.page()!);
      },
      error: ({ status }: HttpErrorResponse) => {
        this.pending.set(false);
        this.error.set([0, 502, 504].includes(status) ? 'inconnu' : 'refus');
      },
    });
  }
}
