import { HttpErrorResponse } from '@angular/common/http';
import { Component, DestroyRef, inject, input, output, signal } from '@angular/core';
import { direNonParti } from '@app/core/envoi/non-parti';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { alleger } from '@app/core/documents/upload.service';
import { IbanService } from '@app/core/individu/iban.service';
import { readAsDataUrl } from '@vek/calls';
import { finalize, mergeMap } from 'rxjs';
import { type CompteSaisi, expliquer, IbanFormComponent, type SaisieIban } from './iban-form.component';

/** A document that travels within a request. */
export interface PieceJointePer {
  name: string;
  size: number;
  type: string;
  /** The whole file, as a data URL. */
  data: string;
}

export interface ComptePer extends CompteSaisi {
  piecesJointes: PieceJointePer[];
}

/** Takes the account that a retirement contract debits. It leaves with its documents in the payment itself. */
@Component({
  selector: 'app-iban-change-pel',
  imports: [IbanFormComponent],
  template: `<app-iban-form
    [compte]="compte()"
    [fichierObligatoire]="true"
    [pending]="pending()"
    [(erreur)]="erreur"
    (saisie)="verify($event)"
    ><ng-content select="[retour]" ngProjectAs="[retour]"
  /></app-iban-form>`,
})
export class IbanChangePelComponent {
  private readonly ibanService = inject(IbanService);
  private readonly destroyRef = inject(DestroyRef);

  /** The account that the contract debits now, or the one just typed. */
  readonly compte = input<CompteSaisi>();
  readonly sendIbanValues = output<ComptePer>();

  protected readonly pending = signal(false);
  protected readonly erreur = signal('');

  constructor() {
    direNonParti(this.pending);
  }

  protected verify({ iban, bic, choisis, pieces }: SaisieIban) {
    this.pending.set(true);
    this.erreur.set('');
    this.ibanService
      .postVerification({ iban, bic })
      .pipe(
        mergeMap(() => Promise.all(pieces.flatMap(({ file }) => file.map(toPieceJointe)))),
        finalize(() => this.pending.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({
        next: (piecesJointes) => this.sendIbanValues.emit({ iban, bic, choisis, piecesJointes }),
        error: (failure: unknown) =>
          this.erreur.set(
            failure instanceof HttpErrorResponse ? expliquer(failure) : 'ui.component.iban_change.fichier_illisible',
          ),
      });
  }
}

export async function toPieceJointe(choisi: File): Promise<PieceJointePer> {
  const file = await alleger(choisi);
  const { name, size, type } = file;
  return { name, size, type, data: await readAsDataUrl(file) };
}
