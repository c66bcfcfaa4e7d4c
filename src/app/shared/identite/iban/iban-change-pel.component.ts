import { Component, inject, input, output } from '@angular/core';
import { alleger } from '@app/core/documents/upload.service';
import { IbanService } from '@app/core/individu/iban.service';
import { readAsDataUrl } from '@vek/calls';
import { catchError, forkJoin, map, mergeMap, throwError } from 'rxjs';
import { type CompteSaisi, IbanFormComponent, type SaisieIban } from './iban-form.component';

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
    [verifier]="verifier"
    (verifie)="sendIbanValues.emit($event)"
    ><ng-content select="[retour]" ngProjectAs="[retour]"
  /></app-iban-form>`,
})
export class IbanChangePelComponent {
  private readonly ibanService = inject(IbanService);

  /** The account that the contract debits now, or the one just typed. */
  readonly compte = input<CompteSaisi>();
  readonly sendIbanValues = output<ComptePer>();

  protected readonly verifier = ({ iban, bic, choisis, pieces }: SaisieIban) =>
    this.ibanService.postVerification({ iban, bic }).pipe(
      mergeMap(() =>
        forkJoin(pieces.flatMap(({ file }) => file.map(toPieceJointe))).pipe(
          catchError(() => throwError(() => 'ui.component.iban_change.fichier_illisible')),
        ),
      ),
      map((piecesJointes) => ({ iban, bic, choisis, piecesJointes })),
    );
}

export async function toPieceJointe(choisi: File): Promise<PieceJointePer> {
  const file = await alleger(choisi);
  const { name, size, type } = file;
  return { name, size, type, data: await readAsDataUrl(file) };
}
