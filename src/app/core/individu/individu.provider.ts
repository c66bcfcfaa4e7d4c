import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable, InjectionToken } from '@angular/core';
import { Store } from '@ngxs/store';
import { catchError, mergeMap, type Observable, of, tap, throwError } from 'rxjs';
import { IbanFlux, type Consentement } from './individu.model';
import { type IbanChange, IbanService } from './iban.service';
import { PcoService } from './pco.service';
import {
  type AdresseChange,
  CoordonneesService,
  type DonneesFiscalesChange,
  type EtatCivilChange,
  type OperationCode,
} from './coordonnees.service';
import { IndividuConsentementsRequest, IndividuRequest, IndividuSuccess } from './individu.actions';
import { IndividuService } from './individu.service';
import { IndividuState } from './individu.state';

/**
 * The saver's changes. Each ends when the back end has accepted it, or fails with its status; the record is then loaded
 * anew, which may fail on its own.
 */
@Injectable({ providedIn: 'root' })
export class IndividuProviderImpl {
  private readonly store = inject(Store);
  private readonly individuService = inject(IndividuService);
  private readonly coordonnees = inject(CoordonneesService);
  private readonly ibanService = inject(IbanService);
  private readonly pcoService = inject(PcoService);

  get individu() {
    return this.store.selectSnapshot(IndividuState.individu);
  }
  get organisationTCCP() {
    return this.individu?.organisationTCCPDto;
  }
  getIndividu() {
    return this.store.select(IndividuState.individu);
  }

  confirmOperation(codes: OperationCode[]) {
    return this.coordonnees.postConfirmOperation(codes);
  }

  // Contact details. The new record says whether a code has to confirm them, so the change waits for it.

  /** An address that is held as it is given, and needs no confirmation, is not sent. */
  addEmail(email: string, idPco?: string): Observable<unknown> {
    const held = this.individu?.individuProfilDto;
    const isKnown =
      email === held?.email &&
      !held.flagConfirmEmail &&
      held.origineEmail === 'SALARIE' &&
      held.statutEmail === 'INTEG';
    return isKnown ? of(undefined) : this.announce(this.coordonnees.majEmail(email, idPco), 'idPcoEmail');
  }

  addMobile(mobile: string, idPco?: string) {
    return this.announce(this.coordonnees.majTelPortable(mobile, idPco), 'idPcoTelPortable');
  }

  validateOperation(code: string, idPco: string, confirms: 'email' | 'mobile') {
    return this.follow(this.coordonnees.validateOperation(code, idPco, confirms), () => !this.pending.includes(idPco));
  }

  /** Gives up a pending change. */
  cancelOperation(idPco: string) {
    return this.follow(this.pcoService.cancelPco(idPco), () => !this.pending.includes(idPco));
  }

  // Everything else is shown as accepted at once.

  acceptCGU() {
    return this.individuService.acceptCGU().pipe(mergeMap(() => this.reload()));
  }
  majTelephone(tel: string, mobileType: 'bureau' | 'domicile') {
    return this.change(this.coordonnees.majTelephone({ tel, mobileType }));
  }
  updatePaysFiscal(codePays: string) {
    return this.change(this.coordonnees.updatePaysFiscal(codePays));
  }
  desactiveNPAI() {
    return this.change(this.coordonnees.desactiveNPAI());
  }
  updateEtatCivil(change: EtatCivilChange) {
    return this.change(this.coordonnees.updateEtatCivil(change));
  }
  updateAdresse(change: AdresseChange) {
    return this.change(this.coordonnees.updateAdresse(change));
  }
  updateDonneesFiscales(change: DonneesFiscalesChange) {
    return this.change(this.coordonnees.updateDonneesFiscales(change));
  }
  updateIban(change: IbanChange) {
    return this.change(this.ibanService.putIban(change));
  }

  /** On the account that is debited, unless another is named. Without one there is nothing to sign. */
  createMandat(idIban?: string): Observable<unknown> {
    const debited = this.individu?.ibanDto?.find(({ flux }) => flux === IbanFlux.PREL);
    const id = idIban ?? debited?.id;
    if (!id) throw new Error('No account to sign a mandate for');
    return this.change(this.ibanService.createMandat(id));
  }
  deleteMandat(idMandat: string) {
    return this.change(this.ibanService.deleteMandat(idMandat));
  }
  revoqueMandat(idPco: string) {
    return this.change(this.ibanService.revoqueMandat(idPco));
  }

  sendPreference(preference: string, choice: 'Y' | 'N') {
    return this.change(this.individuService.sendPreference(preference, choice));
  }
  putProfilage(profilage: boolean) {
    return this.change(this.individuService.putProfilage(profilage));
  }

  /** One consent, or all of a group in one request. The list then shows the new state. */
  updateConsentements(consentement: Consentement | Consentement[]): Observable<unknown> {
    const update$ = Array.isArray(consentement)
      ? this.individuService.putListeConsentementsCommunication(consentement)
      : this.individuService.putConsentementsCommunication(consentement);
    return update$.pipe(mergeMap(() => this.store.dispatch(new IndividuConsentementsRequest())));
  }

  // Linked account

  linkAccount(username: string, password: string): Observable<unknown> {
    return this.individuService
      .linkAccountVisAgreg({ username, password })
      .pipe(mergeMap(() => this.store.dispatch(new IndividuSuccess({ loginVisionAgregee: username }))));
  }
  unlinkAccount(): Observable<unknown> {
    return this.individuService
      .desactLinkedAccount()
      .pipe(mergeMap(() => this.store.dispatch(new IndividuSuccess({ loginVisionAgregee: undefined }))));
  }

  /** The changes of contact details that wait for their code. */
  private get pending() {
    const { idPcoEmail, idPcoTelPortable } = this.individu?.individuProfilDto ?? {};
    return [idPcoEmail, idPcoTelPortable];
  }

  /** A new detail waits under a new number. Only 422 says that it was refused. */
  private announce(change$: Observable<unknown>, idPco: 'idPcoEmail' | 'idPcoTelPortable') {
    const getId = () => this.individu?.individuProfilDto[idPco];
    const before = getId();
    return this.follow(change$, ({ status }) => status !== 422 && !!getId() && getId() !== before);
  }

  /** What can be done once may fail although it was done, when its answer was lost: the new record tells. */
  private follow(change$: Observable<unknown>, isDone: (failure: HttpErrorResponse) => boolean): Observable<unknown> {
    return change$.pipe(
      mergeMap(() => this.reload()),
      catchError((failure) =>
        this.reload().pipe(mergeMap(() => (isDone(failure) ? of(undefined) : throwError(() => failure)))),
      ),
    );
  }

  private change<T>(call$: Observable<T>): Observable<T> {
    return call$.pipe(tap(() => this.reload().subscribe()));
  }

  private reload(): Observable<unknown> {
    return this.store.dispatch(new IndividuRequest(true)).pipe(catchError(() => of(undefined)));
  }
}

export const INDIVIDU_PROVIDER = new InjectionToken<IndividuProviderImpl>('INDIVIDU_PROVIDER', {
  providedIn: 'root',
  factory: () => inject(IndividuProviderImpl),
});
