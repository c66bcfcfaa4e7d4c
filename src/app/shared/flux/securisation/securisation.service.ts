import { inject, Injectable, type TemplateRef } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { type Envoi, Envois, type Issue } from '@app/core/envoi';
import { type OperationCode } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { filter, firstValueFrom, type Observable, takeUntil } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { type Securisation } from './securisation-operation.component';
import { CoordonneesService } from '@app/core/individu/coordonnees.service';

/** The one way to submit what must be proved: confirmation, code or password, submission, another try. */
@Injectable({ providedIn: 'root' })
export class SecurisationService {
  private readonly coordonnees = inject(CoordonneesService);
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  private readonly envois = inject(Envois);
  private isRunning = false;

  /**
   * `submit` sends the operation with its proof; `apercu` shows what is being confirmed. Fails when the proof could not
   * even be asked for, or what comes before the sending did not. Who leaves the page gives up, and only one operation is confirmed at a time. There is no issue when
   * the saver went back to the form, or left: nothing was sent then, a wrong proof with it, or `Envois` tells the rest.
   */
  async securiser<T>(
    code: OperationCode,
    submit: (proof: CredentialOrSMSCode) => Observable<T>,
    apercu?: TemplateRef<unknown>,
    envoi: Omit<Envoi<T>, 'envoyer'> = {},
  ): Promise<Issue<T> | undefined> {
    if (this.isRunning) return undefined;
    this.isRunning = true;
    const { url } = this.router;
    const left$ = this.router.events.pipe(filter((event) => event instanceof NavigationEnd && this.router.url !== url));
    let echec: { failure: unknown } | undefined;
    try {
      const confirmer = () => this.coordonnees.postConfirmOperation([code]);
      const confirmation = await firstValueFrom(confirmer().pipe(takeUntil(left$)), { defaultValue: undefined });
      if (!confirmation) return undefined;
      const [{ SecurisationOperationComponent }, hasLeft] = await this.load(left$);
      if (hasLeft) return undefined;
      const data: Securisation = {
        confirmation,
        confirmer,
        // A failure closes the dialog, and the page tells it.
        submit: (proof) =>
          this.envois.envoyer({ ...envoi, envoyer: () => submit(proof), isProuve: true }).catch((failure: unknown) => {
            echec = { failure };
            return undefined;
          }),
        apercu,
        left$,
      };
      const issue = await this.dialogs.open<Issue<T>, Securisation>(SecurisationOperationComponent, {
        data,
        autoFocus: 'dialog',
        ariaDescribedBy: 'a-confirmer',
        disableClose: true,
        closeOnNavigation: false,
      });
      if (echec) throw echec.failure;
      return issue;
    } finally {
      this.isRunning = false;
    }
  }

  private async load(left$: Observable<unknown>) {
    let hasLeft = false;
    const leaving = left$.subscribe(() => (hasLeft = true));
    const component = await import('./securisation-operation.component');
    leaving.unsubscribe();
    return [component, hasLeft] as const;
  }
}
