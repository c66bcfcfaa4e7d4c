import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { catchError, map, mergeMap, type Observable, of } from 'rxjs';
import { type Envoi, siFait } from '../envoi/envoi';
import { chacunSonTour } from './chacun-son-tour';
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
import { IndividuConsentementsRequest, IndividuRequest } from './individu.actions';
import { IndividuService } from './individu.service';
import { IndividuState } from './individu.state';

/**
 * The saver's changes. What the record shows at once is an `Envoi`, to be sent by `Envois`: it ends with the new record,
 * which also tells whether it was done when its answer was lost. What opens a request is proved first, and followed by
 * that request.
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

  // Contact details: a new one waits for its code under a new number.

  /** An address that is held as it is given, and needs no confirmation, is not sent. */
  addEmail(email: string, idPco?: string): Envoi<unknown> {
    const held = this.individu?.individuProfilDto;
    const isKnown =
      email === held?.email &&
      !held.flagConfirmEmail &&
      held.origineEmail === 'SALARIE' &&
      held.statutEmail === 'INTEG';
    if (isKnown) return { envoyer: () => of(undefined) };
    return this.regler('email', this.coordonnees.majEmail(email, idPco), () => {
      const profil = this.individu?.individuProfilDto;
      return profil?.email === email && !!profil.idPcoEmail && profil.idPcoEmail !== held?.idPcoEmail;
    });
  }

  /** It may be stored under an overseas prefix. */
  addMobile(mobile: string, idPco?: string): Envoi<unknown> {
    const held = this.individu?.individuProfilDto.idPcoTelPortable;
    return this.regler('mobile', this.coordonnees.majTelPortable(mobile, idPco), () => {
      const { telPortable, idPcoTelPortable } = this.individu?.individuProfilDto ?? {};
      return !!telPortable?.endsWith(mobile.slice(-7)) && !!idPcoTelPortable && idPcoTelPortable !== held;
    });
  }

  /** One that another change has replaced was not confirmed. */
  validateOperation(code: string, idPco: string, confirms: 'email' | 'mobile'): Envoi<unknown> {
    const attendu = confirms === 'email' ? 'idPcoEmail' : 'idPcoTelPortable';
    return this.regler(
      confirms,
      this.coordonnees.validateOperation(code, idPco, confirms),
      () => !this.individu?.individuProfilDto[attendu],
    );
  }

  /** Gives up a pending change. */
  cancelOperation(idPco: string): Envoi<unknown> {
    return this.regler('coordonnee', this.pcoService.cancelPco(idPco), () => {
      const { idPcoEmail, idPcoTelPortable } = this.individu?.individuProfilDto ?? {};
      return ![idPcoEmail, idPcoTelPortable].includes(idPco);
    });
  }

  // What needs no proof

  acceptCGU(): Envoi<unknown> {
    const getDate = () => this.individu?.individuUserDto.dateAcceptationCGU;
    const before = getDate();
    return this.regler('cgu', this.individuService.acceptCGU(), () => getDate() !== before);
  }
  majTelephone(tel: string, mobileType: 'bureau' | 'domicile') {
    const champ = mobileType === 'bureau' ? 'telBureau' : 'telDomicile';
    return this.regler(
      champ,
      this.coordonnees.majTelephone({ tel, mobileType }),
      () => this.individu?.individuProfilDto[champ] === tel,
    );
  }
  updatePaysFiscal(codePays: string) {
    return this.regler(
      'paysFiscal',
      this.coordonnees.updatePaysFiscal(codePays),
      () => this.individu?.individuFiscaliteDto?.codePaysFiscalDeclare === codePays,
    );
  }
  desactiveNPAI() {
    return this.regler(
      'npai',
      this.coordonnees.desactiveNPAI(),
      () => ![this.individu?.estNPAIIndividu, this.individu?.adressePrincipaleDto?.estNPAI].includes('Y'),
    );
  }
  sendPreference(preference: 'abonnementReleveElectronique', choice: 'Y' | 'N') {
    return this.regler(
      preference,
      this.individuService.sendPreference(preference, choice),
      () => (this.individu?.individuProfilDto[preference] ?? 'N') === choice,
    );
  }
  putProfilage(profilage: boolean) {
    return this.regler(
      'profilage',
      this.individuService.putProfilage(profilage),
      () => !!this.individu?.flagProfilage === profilage,
    );
  }

  /** One consent, or all of a group in one request. */
  updateConsentements(consentement: Consentement | Consentement[]) {
    const voulus = [consentement].flat();
    const update$ = Array.isArray(consentement)
      ? this.individuService.putListeConsentementsCommunication(consentement)
      : this.individuService.putConsentementsCommunication(consentement);
    const isTenu = ({ codeProduit, statut }: Consentement) =>
      this.store
        .selectSnapshot(IndividuState.consentements)
        .some((tenu) => tenu.codeProduit === codeProduit && tenu.statut === statut);
    return this.regler('consentements', update$, () => voulus.every(isTenu), new IndividuConsentementsRequest());
  }

  // Mandates

  /** On the account that is debited, unless another is named. Without one there is nothing to sign. */
  createMandat(idIban?: string) {
    const id = idIban ?? this.getDebite()?.id;
    if (!id) throw new Error('No account to sign a mandate for');
    return this.regler('mandat', this.ibanService.createMandat(id), () => !!this.getDebite()?.mandatDto);
  }
  revoqueMandat(idPco: string) {
    return this.regler('mandat', this.ibanService.revoqueMandat(idPco), () => !this.getDebite()?.mandatDto);
  }

  private getDebite() {
    return this.individu?.ibanDto?.find(({ flux }) => flux === IbanFlux.PREL);
  }

  // Linked account

  linkAccount(username: string, password: string) {
    return this.regler(
      'compteLie',
      this.individuService.linkAccountVisAgreg({ username, password }),
      () => this.individu?.loginVisionAgregee === username,
    );
  }
  unlinkAccount() {
    return this.regler(
      'compteLie',
      this.individuService.desactLinkedAccount(),
      () => !this.individu?.loginVisionAgregee,
    );
  }

  // What opens a request

  updateEtatCivil(change: EtatCivilChange) {
    return chacunSonTour('etatCivil', this.coordonnees.updateEtatCivil(change), true);
  }
  updateAdresse(change: AdresseChange) {
    return chacunSonTour('adresse', this.coordonnees.updateAdresse(change), true);
  }
  updateDonneesFiscales(change: DonneesFiscalesChange) {
    return chacunSonTour('naissance', this.coordonnees.updateDonneesFiscales(change), true);
  }
  updateIban(change: IbanChange) {
    return chacunSonTour('iban', this.ibanService.putIban(change), true);
  }

  private regler(
    quoi: string,
    change$: Observable<unknown>,
    isTenu: () => boolean,
    record: object = new IndividuRequest(true),
  ): Envoi<unknown> {
    const relire = () => this.store.dispatch(record);
    return {
      envoyer: () => chacunSonTour(quoi, change$).pipe(mergeMap(() => relire().pipe(catchError(() => of(undefined))))),
      chercher: siFait(() => relire().pipe(map(isTenu))),
      lieu: '/profil',
    };
  }
}
