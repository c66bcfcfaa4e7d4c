import { Component, inject, input, output } from '@angular/core';
import { type CompteBancaire, type CompteVerifie, IbanService } from '@app/core/individu/iban.service';
import { isAccepte, toFichiersJoints, UploadService } from '@app/core/documents/upload.service';
import { catchError, map, mergeMap, of, throwError } from 'rxjs';
import { type CompteSaisi, IbanFormComponent, type SaisieIban } from './iban-form.component';

/** Takes another bank account: its documents are sent, then the back end checks it. The change itself is still to be made. */
@Component({
  selector: 'app-iban-change',
  imports: [IbanFormComponent],
  template: `<app-iban-form
    [compte]="compte()"
    [pourquoi]="pourquoi()"
    [isInchange]="isInchange()"
    [verifier]="verifier"
    (verifie)="sendIbanValues.emit($event)"
    ><ng-content select="[retour]" ngProjectAs="[retour]"
  /></app-iban-form>`,
})
export class IbanChangeComponent {
  private readonly upload = inject(UploadService);
  private readonly ibanService = inject(IbanService);

  /** Given and checked before: its documents don't leave again, unless they went with a change that was sent. */
  readonly compte = input<CompteSaisi & CompteVerifie>();
  readonly isParti = input(false);
  readonly pourquoi = input('');
  readonly isInchange = input((_: CompteBancaire): boolean => false);
  readonly sendIbanValues = output<CompteSaisi & CompteVerifie>();

  protected readonly verifier = ({ iban, bic, choisis, pieces, base }: SaisieIban) => {
    const avant = this.compte();
    const isInchange = avant?.iban === iban && avant.bic === bic && avant.choisis === choisis;
    if (isInchange && !this.isParti()) return of(avant);
    // Why a document is refused stands under it.
    const expliquer = () => (pieces.every(({ file }) => file.every(isAccepte)) ? 'ui.page.error.envoifich' : '');
    return this.upload.send(base ? toFichiersJoints(pieces, base) : [], '', { isMuet: true }).pipe(
      catchError(() => throwError(expliquer)),
      mergeMap((idLotUpload) =>
        this.ibanService.postVerification({ iban, bic }).pipe(map(() => ({ iban, bic, choisis, idLotUpload }))),
      ),
    );
  };
}
