import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable, signal, type TemplateRef } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { type OperationCode } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { defer, filter, finalize, firstValueFrom, type Observable, takeUntil } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { type Securisation } from './securisation-operation.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/**
 * How a secured operation ended: accepted, refused by the back end for its own reason, or without anybody knowing whether
 * it arrived. Nothing when the saver went back to the form: nothing was sent then, or a wrong proof with it.
 */
export type IssueSecurisee<T> =
  { etat: 'accepte'; reponse: T } | { etat: 'refuse'; refus: HttpErrorResponse } | { etat: 'inconnu' } | undefined;

/** The one way to submit what must be proved: confirmation, code or password, submission, another try. */
@Injectable({ providedIn: 'root' })
export class SecurisationService {
  private readonly individu = inject(IndividuProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  private isRunning = false;
  /** An operation is on its way. */
  readonly isSubmitting = signal(false);

  /**
   * `submit` sends the operation with its proof; `apercu` shows what is being confirmed. Fails when the proof could not
   * even be asked for. Who leaves the page gives up, and only one operation is confirmed at a time.
   */
  async securiser<T>(
    code: OperationCode,
    submit: (proof: CredentialOrSMSCode) => Observable<T>,
    apercu?: TemplateRef<unknown>,
  ): Promise<IssueSecurisee<T>> {
    if (this.isRunning) return undefined;
    this.isRunning = true;
    const { url } = this.router;
    const left$ = this.router.events.pipe(filter((event) => event instanceof NavigationEnd && this.router.url !== url));
    try {
      const confirmer = () => this.individu.confirmOperation([code]);
      const confirmation = await firstValueFrom(confirmer().pipe(takeUntil(left$)), { defaultValue: undefined });
      if (!confirmation) return undefined;
      const [{ SecurisationOperationComponent }, hasLeft] = await this.load(left$);
      if (hasLeft) return undefined;
      const data: Securisation = {
        confirmation,
        confirmer,
        submit: (proof) => this.suivre(submit(proof)),
        apercu,
        left$,
      };
      return await this.dialogs.open<IssueSecurisee<T>, Securisation>(SecurisationOperationComponent, {
        data,
        disableClose: true,
        closeOnNavigation: false,
      });
    } finally {
      this.isRunning = false;
    }
  }

  /** Nobody leaves the page while it runs: see `isArrive`. */
  suivre<T>(operation$: Observable<T>): Observable<T> {
    return defer(() => {
      this.isSubmitting.set(true);
      return operation$.pipe(finalize(() => this.isSubmitting.set(false)));
    });
  }

  private async load(left$: Observable<unknown>) {
    let hasLeft = false;
    const leaving = left$.subscribe(() => (hasLeft = true));
    const component = await import('./securisation-operation.component');
    leaving.unsubscribe();
    return [component, hasLeft] as const;
  }
}
