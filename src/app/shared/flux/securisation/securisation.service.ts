import { inject, Injectable, signal, type TemplateRef } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { type Envoi, Envois, type Issue } from '@app/core/envoi';
import { type OperationCode } from '@app/core/individu';
import { CoordonneesService } from '@app/core/individu/coordonnees.service';
import { type CredentialOrSMSCode } from '@app/core/security';
import { filter, firstValueFrom, type Observable, take, takeUntil } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { type Securisation } from './securisation-operation.component';

/** The one way to submit what must be proved: confirmation, code or password, submission, another try. */
@Injectable({ providedIn: 'root' })
export class SecurisationService {
  private readonly coordonnees = inject(CoordonneesService);
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  private readonly envois = inject(Envois);
  private readonly enCours = signal(false);
  /** Something waits for the dialog of its code: nothing else begins meanwhile, and `<app-repos>` shows it. */
  readonly isEnCours = this.enCours.asReadonly();

  /**
   * `submit` sends the operation with its proof; `apercu` shows what is being confirmed. Fails when the proof could not
   * even be asked for, or what comes before the sending did not. There is no issue when the saver went back to the form, or
   * left: nothing was sent then, a wrong proof with it, or `Envois` tells the rest.
   */
  async securiser<T>(
    code: OperationCode,
    submit: (proof: CredentialOrSMSCode) => Observable<T>,
    apercu?: TemplateRef<unknown>,
    envoi: Omit<Envoi<T>, 'envoyer'> = {},
  ): Promise<Issue<T> | undefined> {
    if (this.enCours()) return undefined;
    this.enCours.set(true);
    const { url } = this.router;
    const isQuittee = () => this.router.url !== url;
    const left$ = this.router.events.pipe(
      filter((event) => event instanceof NavigationEnd && isQuittee()),
      take(1),
    );
    let isParti = false;
    const depart = left$.subscribe(() => isParti || this.envois.quitter(envoi.lieu));
    let echec: { failure: unknown } | undefined;
    try {
      const confirmer = () => this.coordonnees.postConfirmOperation([code]);
      const confirmation = await firstValueFrom(confirmer().pipe(takeUntil(left$)), { defaultValue: undefined });
      if (!confirmation) return undefined;
      const { SecurisationOperationComponent } = await import('./securisation-operation.component');
      if (isQuittee()) return undefined;
      const data: Securisation = {
        confirmation,
        confirmer,
        submit: async (proof) => {
          isParti = true;
          try {
            return await this.envois.envoyer({ ...envoi, envoyer: () => submit(proof), isProuve: true });
          } catch (failure) {
            // It closes the dialog, and the page tells it.
            echec = { failure };
            return undefined;
          } finally {
            isParti = false;
          }
        },
        apercu,
        onOuverte: () => this.enCours.set(false),
      };
      const issue = await this.dialogs.open<Issue<T>, Securisation>(SecurisationOperationComponent, {
        data,
        autoFocus: 'dialog',
        ariaDescribedBy: 'a-confirmer',
        disableClose: true,
      });
      if (echec) throw echec.failure;
      return issue;
    } finally {
      depart.unsubscribe();
      this.enCours.set(false);
    }
  }
}
