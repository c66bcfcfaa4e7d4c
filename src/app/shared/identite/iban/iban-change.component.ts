import { Component, DestroyRef, inject, input, output, signal } from '@angular/core';
import { direNonParti } from '@app/core/envoi/non-parti';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type CompteBancaire, type CompteVerifie, IbanService } from '@app/core/individu/iban.service';
import { isAccepte, toFichiersJoints, UploadService } from '@app/core/documents/upload.service';
import { finalize, map, mergeMap, tap } from 'rxjs';
import { type CompteSaisi, expliquer, IbanFormComponent, type SaisieIban } from './iban-form.component';

/** Takes another bank account: its documents are sent, then the back end checks it. The change itself is still to be made. */
@Component({
  selector: 'app-iban-change',
  imports: [IbanFormComponent],
  template: `<app-iban-form
    [compte]="compte()"
    [pourquoi]="pourquoi()"
    [isInchange]="isInchange()"
    [pending]="pending()"
    [(erreur)]="erreur"
    (saisie)="verify($event)"
    ><ng-content select="[retour]" ngProjectAs="[retour]"
  /></app-iban-form>`,
})
export class IbanChangeComponent {
  private readonly upload = inject(UploadService);
  private readonly ibanService = inject(IbanService);
  private readonly destroyRef = inject(DestroyRef);

  /** Given and checked before: its documents don't leave again, unless they went with a change that was sent. */
  readonly compte = input<CompteSaisi & CompteVerifie>();
  readonly isParti = input(false);
  readonly pourquoi = input('');
  readonly isInchange = input((_: CompteBancaire): boolean => false);
  readonly sendIbanValues = output<CompteSaisi & CompteVerifie>();

  protected readonly pending = signal(false);
  protected readonly erreur = signal('');

  constructor() {
    direNonParti(this.pending);
  }

  protected verify({ iban, bic, choisis, pieces, base }: SaisieIban) {
    const avant = this.compte();
    const isInchange = avant?.iban === iban && avant.bic === bic && avant.choisis === choisis;
    if (isInchange && !this.isParti()) return this.sendIbanValues.emit(avant);
    // Why a document is refused stands under it.
    let expliquerEtape: (failure: unknown) => string = () =>
      pieces.every(({ file }) => file.every(isAccepte)) ? 'ui.page.error.envoifich' : '';
    this.pending.set(true);
    this.erreur.set('');
    this.upload
      .send(base ? toFichiersJoints(pieces, base) : [], '', { isMuet: true })
      .pipe(
        tap(() => (expliquerEtape = expliquer)),
        mergeMap((idLotUpload) =>
          this.ibanService.postVerification({ iban, bic }).pipe(map(() => ({ iban, bic, choisis, idLotUpload }))),
        ),
        finalize(() => this.pending.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({
        next: (compte) => this.sendIbanValues.emit(compte),
        error: (failure: unknown) => this.erreur.set(expliquerEtape(failure)),
      });
  }
}
