import { inject, Injectable } from '@angular/core';
import { INDIVIDU_PROVIDER, type OperationCode } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { firstValueFrom, type Observable } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { type Securisation } from './securisation-operation.component';

/**
 * How a secured operation ended: with the back end's answer, or without anybody knowing whether it was accepted.
 * Nothing when the saver gave up.
 */
export type IssueSecurisee<T> = { etat: 'accepte'; reponse: T } | { etat: 'inconnu' } | undefined;

/** The one way to submit what must be proved: confirmation, code or password, submission, retry. */
@Injectable({ providedIn: 'root' })
export class SecurisationService {
  private readonly individu = inject(INDIVIDU_PROVIDER);
  private readonly dialogs = inject(Dialogs);

  /** `submit` sends the operation with its proof. Fails when the proof could not even be asked for. */
  async securiser<T>(
    code: OperationCode,
    submit: (proof: CredentialOrSMSCode) => Observable<T>,
  ): Promise<IssueSecurisee<T>> {
    const confirmation = await firstValueFrom(this.individu.confirmOperation([code]));
    const { SecurisationOperationComponent } = await import('./securisation-operation.component');
    const data: Securisation = { confirmation, submit };
    return this.dialogs.open<IssueSecurisee<T>, Securisation>(SecurisationOperationComponent, {
      data,
      disableClose: true,
      closeOnNavigation: false,
    });
  }
}
