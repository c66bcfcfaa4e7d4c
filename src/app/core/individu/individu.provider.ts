import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { defer, map, mergeMap, type Observable, of, tap } from 'rxjs';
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

/** A new one waits for its code, whose number the record tells. */
const ATTENDU = {
  email: { statutEmail: 'A_INTEG', idPcoEmail: undefined },
  mobile: { statutTelPortable: 'A_INTEG', idPcoTelPortable: undefined },
} as const;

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

  /** An address that is held as it is given, and needs no confirmation, is not sent. */
  addEmail(email: string, idPco?: string): Envoi<unknown> {
    const held = this.individu?.individuProfilDto;
    const isKnown =
      email === held?.email &&
      !held.flagConfirmEmail &&
      held.origineEmail === 'SALARIE' &&
      held.statutEmail === 'INTEG';
    if (isKnown) return { envoyer: () => of(undefined) };
    const change$ = this.coordonnees.majEmail(email, idPco).pipe(tap(() => this.noter({ email, ...ATTENDU.email })));
    return this.regler('email', change$, () => {
      const profil = this.individu?.individuProfilDto;
      return profil?.email === email && !!profil.idPcoEmail && profil.idPcoEmail !== held?.idPcoEmail;
    });
  }

  /** It may be stored under an overseas prefix. */
  addMobile(telPortable: string, idPco?: string): Envoi<unknown> {
    const held = this.getIdPco('mobile');
    const change$ = this.coordonnees
      .majTelPortable(telPortable, idPco)
      .pipe(tap(() => this.noter({ telPortable, ...ATTENDU.mobile })));
    return this.regler('mobile', change$, () => {
      const idPco = this.getIdPco('mobile');
      const isTenu = this.individu?.individuProfilDto.telPortable?.endsWith(telPortable.slice(-7));
      return !!isTenu && !!idPco && idPco !== held;
    });
  }

  /** One that another change has replaced was not confirmed. */
  validateOperation(code: string, quoi: Coordonnee): Envoi<unknown> {
    return this.repondre(quoi, (idPco) => this.coordonnees.validateOperation(code, idPco, quoi));
  }
  /** Gives up a pending change. */
  cancelOperation(quoi: Coordonnee): Envoi<unknown> {
    return this.repondre(quoi, (idPco) => this.pcoService.cancelPco(idPco));
  }

  /** Ends the wait for a code. Its number is read first where it is not known yet. */
  private repondre(quoi: Coordonnee, repondre: (idPco: string) => Observable<unknown>) {
    const lire$ = defer(() => (this.getIdPco(quoi) ? of(undefined) : this.store.dispatch(new IndividuRequest(true))));
    const change$ = lire$.pipe(
      map(() => this.getIdPco(quoi)),
      mergeMap((idPco) => (idPco ? repondre(idPco) : of(undefined))),
    );
    return this.regler(quoi, change$, () => !this.getIdPco(quoi));
  }

  private getIdPco(quoi: Coordonnee) {
    const { idPcoEmail, idPcoTelPortable } = this.individu?.individuProfilDto ?? {};
    return quoi === 'email' ? idPcoEmail : idPcoTelPortable;
  }

  /** What was accepted shows also while the record can't be read. */
  private noter(profil: IndividuProfilDto) {
    const individuProfilDto = { ...this.individu?.individuProfilDto, ...profil };
    this.store.dispatch(new IndividuSuccess({ individuProfilDto }));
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

  // What is proved, and opens a request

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
