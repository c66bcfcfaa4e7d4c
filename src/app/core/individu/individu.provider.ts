import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { catchError, map, mergeMap, type Observable, of, tap } from 'rxjs';
import { getEchec } from '../envoi/issue';
import { saufSiFait } from '../utils/sauf-si-fait';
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
export class IndividuProvider {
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
    const attendu = confirms === 'email' ? 'idPcoEmail' : 'idPcoTelPortable';
    // One that another change has replaced was not confirmed.
    return this.follow(
      this.coordonnees.validateOperation(code, idPco, confirms),
      () => !this.individu?.individuProfilDto[attendu],
    );
  }

  /** Gives up a pending change. */
  cancelOperation(idPco: string) {
    return this.follow(this.pcoService.cancelPco(idPco), () => {
      const { idPcoEmail, idPcoTelPortable } = this.individu?.individuProfilDto ?? {};
      return ![idPcoEmail, idPcoTelPortable].includes(idPco);
    });
  }

  // What needs no proof. Sent again it changes nothing more, and the record tells whether it is there.

  acceptCGU() {
    const getDate = () => this.individu?.individuUserDto.dateAcceptationCGU;
    const before = getDate();
    return this.follow(this.individuService.acceptCGU(), () => getDate() !== before);
  }
  majTelephone(tel: string, mobileType: 'bureau' | 'domicile') {
    const champ = mobileType === 'bureau' ? 'telBureau' : 'telDomicile';
    return this.follow(
      this.coordonnees.majTelephone({ tel, mobileType }),
      () => this.individu?.individuProfilDto[champ] === tel,
    );
  }
  updatePaysFiscal(codePays: string) {
    return this.follow(
      this.coordonnees.updatePaysFiscal(codePays),
      () => this.individu?.individuFiscaliteDto?.codePaysFiscalDeclare === codePays,
    );
  }
  desactiveNPAI() {
    return this.follow(this.coordonnees.desactiveNPAI(), () => this.individu?.estNPAIIndividu !== 'Y');
  }
  sendPreference(preference: 'abonnementReleveElectronique', choice: 'Y' | 'N') {
    return this.follow(
      this.individuService.sendPreference(preference, choice),
      () => this.individu?.individuProfilDto[preference] === choice,
    );
  }
  putProfilage(profilage: boolean) {
    return this.follow(this.individuService.putProfilage(profilage), () => this.individu?.flagProfilage === profilage);
  }

  /** One consent, or all of a group in one request. The list then shows the new state. */
  updateConsentements(consentement: Consentement | Consentement[]): Observable<unknown> {
    const voulus = [consentement].flat();
    const update$ = Array.isArray(consentement)
      ? this.individuService.putListeConsentementsCommunication(consentement)
      : this.individuService.putConsentementsCommunication(consentement);
    const isTenu = ({ codeProduit, statut }: Consentement) =>
      this.store
        .selectSnapshot(IndividuState.consentements)
        .some((tenu) => tenu.codeProduit === codeProduit && tenu.statut === statut);
    return this.follow(update$, () => voulus.every(isTenu), new IndividuConsentementsRequest());
  }

  // Everything else is shown as accepted at once.

  updateEtatCivil(change: EtatCivilChange) {
    return this.coordonnees.updateEtatCivil(change);
  }
  updateAdresse(change: AdresseChange) {
    return this.coordonnees.updateAdresse(change);
  }
  updateDonneesFiscales(change: DonneesFiscalesChange) {
    return this.coordonnees.updateDonneesFiscales(change);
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

  // Linked account

  linkAccount(username: string, password: string): Observable<unknown> {
    return this.individuService
      .linkAccountVisAgreg({ username, password })
      .pipe(mergeMap(() => this.store.dispatch(new IndividuSuccess({ loginVisionAgregee: username }))));
  }
  unlinkAccount(): Observable<unknown> {
    return this.individuService.desactLinkedAccount().pipe(
      mergeMap(() => this.store.dispatch(new IndividuSuccess({ loginVisionAgregee: undefined }))),
      saufSiFait(() => this.reload().pipe(map(() => !this.individu?.loginVisionAgregee))),
    );
  }

  /** A new detail waits under a new number. */
  private announce(change$: Observable<unknown>, idPco: 'idPcoEmail' | 'idPcoTelPortable') {
    const getId = () => this.individu?.individuProfilDto[idPco];
    const before = getId();
    return change$.pipe(
      mergeMap(() => this.store.dispatch(new IndividuRequest(true))),
      saufSiFait((failure) =>
        this.reload().pipe(map(() => getEchec(failure) !== 'refus' && !!getId() && getId() !== before)),
      ),
    );
  }

  /** Whether it was done is told by the new record. */
  private follow(
    change$: Observable<unknown>,
    isDone: () => boolean,
    record: object = new IndividuRequest(true),
  ): Observable<unknown> {
    return change$.pipe(
      mergeMap(() => this.reload(record)),
      saufSiFait(() => this.reload(record).pipe(map(isDone))),
    );
  }

  private change<T>(call$: Observable<T>): Observable<T> {
    return call$.pipe(tap(() => this.reload().subscribe()));
  }

  private reload(record: object = new IndividuRequest(true)): Observable<unknown> {
    return this.store.dispatch(record).pipe(catchError(() => of(undefined)));
  }
}
