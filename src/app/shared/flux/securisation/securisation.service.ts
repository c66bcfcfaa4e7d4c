import { inject, Injectable, signal, type TemplateRef } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { type Envoi, Envois, type Issue } from '@app/core/envoi';
import { type OperationCode } from '@app/core/individu';
import { CoordonneesService } from '@app/core/individu/coordonnees.service';
import { type CredentialOrSMSCode } from '@app/core/security';
import { filter, firstValueFrom, forkJoin, type Observable, take, takeUntil } from 'rxjs';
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
    const left$ = this.router.events.pipe(
      filter((event) => event instanceof NavigationEnd && this.router.url !== url),
      take(1),
    );
    let isParti = false;
    const depart = left$.subscribe(() => isParti || this.envois.quitter(url));
    let echec: { failure: unknown } | undefined;
    try {
      const confirmer = () => this.coordonnees.postConfirmOperation([code]);
      const pret$ = forkJoin([confirmer(), import('./securisation-operation.component'), this.dialogs.charger()]);
      const pret = await firstValueFrom(pret$.pipe(takeUntil(left$)), { defaultValue: undefined });
      if (!pret) return undefined;
      const [confirmation, { SecurisationOperationComponent }] = pret;
      const data: Securisation = {
        confirmation,
        confirmer,
        submit: async (proof) => {
          isParti = true;
          try {
            const issue = await this.envois.envoyer({ ...envoi, envoyer: () => submit(proof), isProuve: true });
            isParti = issue?.etat !== 'refuse';
            return issue;
          } catch (failure) {
            // It closes the dialog, and the page tells it.
            echec = { failure };
            isParti = false;
            return undefined;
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
        // The page may stay: a guard keeps it while its order leaves.
        closeOnNavigation: false,
      });
      if (echec) throw echec.failure;
      return issue;
    } finally {
      depart.unsubscribe();
      this.enCours.set(false);
    }
  }
}
