import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { catchError, defer, map, mergeMap, type Observable, of, tap } from 'rxjs';
import { ApresChangement } from '../app/apres-changement';
import { type Envoi, siFait } from '../envoi/envoi';
import { type CredentialOrSMSCode } from '../security/auth.model';
import { chacunSonTour } from './chacun-son-tour';
import { type Consentement, IbanFlux, type Individu, type IndividuProfilDto } from './individu.model';
import { type ChangementIban, IbanService } from './iban.service';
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

type Coordonnee = 'email' | 'mobile';

type AProuver<T> = Omit<T, keyof CredentialOrSMSCode>;

/** A change that opens a request, sent by `DossierService` with the saver's proof if it takes one. */
export interface EnvoiDossier extends Omit<Envoi<unknown>, 'envoyer'> {
  envoyer: (preuve?: CredentialOrSMSCode) => Observable<unknown>;
}

/** The saver's changes, to be sent by `Envois`. When an answer is lost, the record tells whether it was done. */
@Injectable({ providedIn: 'root' })
export class IndividuProvider {
  private readonly store = inject(Store);
  private readonly individuService = inject(IndividuService);
  private readonly coordonnees = inject(CoordonneesService);
  private readonly ibanService = inject(IbanService);
  private readonly pcoService = inject(PcoService);
  private readonly apresChangement = inject(ApresChangement);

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

  // Contact details: a new one waits for its code under a number of its own.

  addEmail(email: string, idPco?: string) {
    return this.donner('email', email, () => this.coordonnees.majEmail(email, idPco));
  }
  addMobile(telPortable: string, idPco?: string) {
    return this.donner('mobile', telPortable, () => this.coordonnees.majTelPortable(telPortable, idPco));
  }

  /** An address or number that is on record and confirmed is not sent: another device may have confirmed it by now. */
  private donner(quoi: Coordonnee, valeur: string, donner: () => Observable<unknown>): Envoi<unknown> {
    let tenu = this.getCoordonnee(quoi);
    const change$ = defer(() => this.store.dispatch(new IndividuRequest(true))).pipe(
      catchError(() => of(undefined)),
      mergeMap(() => {
        tenu = this.getCoordonnee(quoi);
        if (tenu.valeur === valeur && tenu.isConfirme) return of(undefined);
        return donner().pipe(tap(() => this.noter(quoi, valeur)));
      }),
    );
    return this.regler(quoi, change$, () => {
      const { valeur: nouvelle, idPco } = this.getCoordonnee(quoi);
      // A mobile number may be stored under an overseas prefix.
      const isTenu = quoi === 'email' ? nouvelle === valeur : nouvelle?.endsWith(valeur.slice(-7));
      return !!isTenu && !!idPco && idPco !== tenu.idPco;
    });
  }

  /** A change that another has replaced was not confirmed. */
  validateOperation(code: string, quoi: Coordonnee): Envoi<unknown> {
    return this.repondre(quoi, (idPco) => this.coordonnees.validateOperation(code, idPco, quoi));
  }
  /** Gives up a pending change. */
  cancelOperation(quoi: Coordonnee): Envoi<unknown> {
    return this.repondre(quoi, (idPco) => this.pcoService.cancelPco(idPco));
  }

  /** Ends the wait for a code. Its number is read first where it is not known yet. */
  private repondre(quoi: Coordonnee, repondre: (idPco: string) => Observable<unknown>) {
    const getIdPco = () => this.getCoordonnee(quoi).idPco;
    const lire$ = defer(() => (getIdPco() ? of(undefined) : this.store.dispatch(new IndividuRequest(true))));
    const change$ = lire$.pipe(
      map(getIdPco),
      mergeMap((idPco) => (idPco ? repondre(idPco) : of(undefined))),
    );
    return this.regler(quoi, change$, () => !getIdPco());
  }

  private getCoordonnee(quoi: Coordonnee) {
    const profil = this.individu?.individuProfilDto ?? {};
    return quoi === 'email'
      ? {
          valeur: profil.email,
          idPco: profil.idPcoEmail,
          isConfirme: !profil.flagConfirmEmail && profil.origineEmail === 'SALARIE' && profil.statutEmail === 'INTEG',
        }
      : {
          valeur: profil.telPortable,
          idPco: profil.idPcoTelPortable,
          isConfirme: !profil.flagConfimTelPortable && profil.statutTelPortable === 'INTEG',
        };
  }

  /** An accepted change waits for its code, also while the record can't be read. */
  private noter(quoi: Coordonnee, valeur: string) {
    const attente: IndividuProfilDto =
      quoi === 'email'
        ? { email: valeur, statutEmail: 'A_INTEG', idPcoEmail: undefined }
        : { telPortable: valeur, statutTelPortable: 'A_INTEG', idPcoTelPortable: undefined };
    const individuProfilDto = { ...this.individu?.individuProfilDto, ...attente };
    this.store.dispatch(new IndividuSuccess({ individuProfilDto }));
  }

  // Changes without a proof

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

  /** Sends one consent, or all of a group in one request. */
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

  // Changes that are proved, and open a request

  updateEtatCivil({ idLotUpload, ...identite }: AProuver<EtatCivilChange>) {
    const { civilite, nom, prenom } = identite;
    return this.prouver(
      'etat-civil',
      (preuve) => this.coordonnees.updateEtatCivil({ idLotUpload, ...identite, ...preuve }),
      (individu) => isTenu(individu, { nom, prenom }) && isMadame(individu.civilite) === isMadame(civilite),
    );
  }
  updateAdresse({ idLotUpload, ...adresse }: AProuver<AdresseChange>) {
    return this.prouver(
      'coordonnees',
      (preuve) => this.coordonnees.updateAdresse({ idLotUpload, ...adresse, ...preuve }),
      ({ adressePrincipaleDto }) => isTenu(adressePrincipaleDto, adresse),
    );
  }
  updateDonneesFiscales(change: AProuver<DonneesFiscalesChange>) {
    const { villeNaissance, codePaysNaissance, nationalite, dateNaissance } = change;
    return this.prouver(
      'etat-civil',
      (preuve) => this.coordonnees.updateDonneesFiscales({ ...change, ...preuve }),
      (individu) =>
        isTenu(individu, { villeNaissance, codePaysNaissance, nationalite }) &&
        individu.dtNaissance?.slice(0, 10) === dateNaissance?.slice(0, 10),
    );
  }
  updateIban(change: ChangementIban) {
    const { type = 'VIR', iban } = change;
    const flows = type === 'TOUS' ? ['VIR', 'PREL'] : [type];
    return this.prouver(
      'coordonnees-bancaires',
      (preuve) => this.ibanService.putIban({ ...change, ...preuve }),
      ({ ibanDto = [] }) => flows.every((flow) => ibanDto.some((compte) => isTenu(compte, { flux: flow, iban }))),
    );
  }

  /** When its answer is lost, the record tells. */
  private prouver(
    page: string,
    envoyer: (preuve: CredentialOrSMSCode) => Observable<unknown>,
    isFait: (individu: Individu) => boolean,
  ): EnvoiDossier {
    return {
      envoyer: (preuve) => envoyer(preuve!),
      chercher: siFait(() => this.store.dispatch(new IndividuRequest(true)).pipe(map(() => isFait(this.individu!)))),
      change: 'dossier',
      lieu: `/profil/${page}`,
    };
  }

  private regler(
    quoi: string,
    change$: Observable<unknown>,
    isFait: () => boolean,
    record: object = new IndividuRequest(true),
  ): Envoi<unknown> {
    return {
      envoyer: () => chacunSonTour(quoi, change$).pipe(mergeMap(() => this.apresChangement.charger([record]))),
      chercher: siFait(() => this.store.dispatch(record).pipe(map(isFait))),
      lieu: '/profil',
    };
  }
}

/** Capitals, accents and blanks don't count. */
const { compare } = new Intl.Collator('fr', { sensitivity: 'base', ignorePunctuation: true });

/** Whether the record holds what was given. */
const isTenu = <T extends object>(tenu: T | undefined, donne: Partial<Record<keyof T, string>>) =>
  Object.entries(donne).every(([nom, texte]) => !compare(String(tenu?.[nom as keyof T] ?? ''), String(texte ?? '')));

const isMadame = (civilite = '') => /^(madame|mme)$/i.test(civilite);
