import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { getCompte } from './comptes';
import { Store } from '@ngxs/store';
import { catchError, defer, last, map, mergeMap, type Observable, of, tap, throwError, timeout } from 'rxjs';
import { ApresChangement } from '../app/apres-changement';
import { TagService } from '../atinternet/tag.service';
import { type Activite, getDemandesParActivite } from '../demandes/demandes.model';
import { DemandesService } from '../demandes/demandes.service';
import { DemandesState } from '../demandes/demandes.state';
import { type Envoi, siFait } from '../envoi/envoi';
import { type CredentialOrSMSCode } from '../security/auth.model';
import { chacunSonTour } from './chacun-son-tour';
import { attendreCode, type Coordonnee, lireCoordonnee } from './coordonnee';
import { type AdressePostale, type Consentement, type Individu } from './individu.model';
import { type ChangementIban, IbanService } from './iban.service';
import { PcoService } from './pco.service';
import { CoordonneesService, type DonneesFiscalesChange, type EtatCivilChange } from './coordonnees.service';
import { CompteChange, IndividuConsentementsRequest, IndividuRequest, IndividuSuccess } from './individu.actions';
import { isMandatSigne } from './mandat-signe';
import { IndividuService } from './individu.service';
import { IndividuState } from './individu.state';

/** No change waits longer for the record. */
const LECTURE = 10_000;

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
  private readonly demandes = inject(DemandesService);
  private readonly tags = inject(TagService);
  private readonly apresChangement = inject(ApresChangement);

  get individu() {
    return this.store.selectSnapshot(IndividuState.individu);
  }

  // An e-mail address or a mobile number: a new one waits for its code.

  /**
   * Changes an address or a number. The same one again asks for another code, unless it is confirmed: another device
   * may have done so by now.
   */
  changerCoordonnee(quoi: Coordonnee, valeur: string): Envoi<unknown> {
    let tenue = lireCoordonnee(this.individu, quoi);
    const changer = () => {
      tenue = lireCoordonnee(this.individu, quoi);
      if (tenue.valeur === valeur && tenue.isConfirme) return of(undefined);
      const idPco = tenue.valeur === valeur ? tenue.idPco : undefined;
      const change$ =
        quoi === 'email' ? this.coordonnees.majEmail(valeur, idPco) : this.coordonnees.majTelPortable(valeur, idPco);
      return change$.pipe(
        tap(() => this.store.dispatch(new IndividuSuccess(attendreCode(this.individu, quoi, valeur)))),
      );
    };
    const change$ = defer(() => this.relire()).pipe(
      catchError(() => of(undefined)),
      mergeMap(changer),
    );
    return this.regler(quoi, change$, () => {
      const nouvelle = lireCoordonnee(this.individu, quoi);
      return isMeme(quoi, nouvelle.valeur, valeur) && !!nouvelle.idPco && nouvelle.idPco !== tenue.idPco;
    });
  }

  /** Confirms a new address or number. It may have been confirmed, or given up, on another page meanwhile. */
  validateOperation(code: string, quoi: Coordonnee, valeur = '') {
    const isConfirmee = () => {
      const tenue = lireCoordonnee(this.individu, quoi);
      return tenue.isConfirme && isMeme(quoi, tenue.valeur, valeur);
    };
    return this.repondre(quoi, (idPco) => this.coordonnees.validateOperation(code, idPco, quoi), isConfirmee);
  }

  /** Gives up a pending change, unless it was confirmed, or replaced, on another page meanwhile. */
  cancelOperation(quoi: Coordonnee): Envoi<unknown> {
    const { valeur = '' } = lireCoordonnee(this.individu, quoi);
    const isFinie = () => {
      const tenue = lireCoordonnee(this.individu, quoi);
      return !tenue.idPco && !(tenue.isConfirme && isMeme(quoi, tenue.valeur, valeur));
    };
    return { ...this.repondre(quoi, (idPco) => this.pcoService.cancelPco(idPco), isFinie), refus: [404] };
  }

  /** Ends the wait for a code. The change that waits is read first where it is not known yet. */
  private repondre(quoi: Coordonnee, repondre: (idPco: string) => Observable<unknown>, isFait: () => boolean) {
    const getIdPco = () => lireCoordonnee(this.individu, quoi).idPco;
    const change$ = defer(() => (getIdPco() ? of(undefined) : this.relire())).pipe(
      map(getIdPco),
      mergeMap((idPco) => {
        if (idPco) return repondre(idPco);
        return isFait() ? of(undefined) : throwError(() => new HttpErrorResponse({ status: 422 }));
      }),
    );
    return this.regler(quoi, change$, isFait);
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
    const getTenus = () => this.store.selectSnapshot(IndividuState.consentements);
    const isFait = ({ codeProduit, statut }: Consentement) =>
      getTenus().some((tenu) => tenu.codeProduit === codeProduit && tenu.statut === statut);
    return this.regler('consentements', update$, () => voulus.every(isFait), new IndividuConsentementsRequest());
  }

  // Mandates

  /** On the account that is debited, unless it was signed on the way: the record is read first. */
  createMandat() {
    const isSigne = () => isMandatSigne(this.getDebite());
    const change$ = defer(() => this.relire()).pipe(
      mergeMap(() => (isSigne() ? of(undefined) : this.ibanService.createMandat(this.getDebite()!.id))),
    );
    return this.regler('mandat', change$, isSigne);
  }
  revoqueMandat(idPco: string) {
    return this.regler('mandat', this.ibanService.revoqueMandat(idPco), () => !isMandatSigne(this.getDebite()));
  }

  private getDebite() {
    return getCompte(this.individu, 'PREL');
  }

  // Linked account

  /** 428: that account wants a code too, which was sent by SMS. */
  linkAccount(username: string, password: string, code?: string): Envoi<unknown> {
    const link$ = this.individuService.linkAccountVisAgreg({ username, password, code });
    return { ...this.regler('compteLie', link$, () => this.individu?.loginVisionAgregee === username), refus: [428] };
  }
  unlinkAccount() {
    return this.regler(
      'compteLie',
      this.individuService.desactLinkedAccount(),
      () => !this.individu?.loginVisionAgregee,
    );
  }

  // Changes that are proved, and open a request

  updateEtatCivil(change: EtatCivilChange) {
    const { civilite, nom, prenom } = change;
    return this.prouver(
      'etat-civil',
      ['etatCivil'],
      change.idLotUpload,
      (preuve) => this.coordonnees.updateEtatCivil(change, preuve),
      (individu) => isTenu(individu, { nom, prenom }) && isMadame(individu.civilite) === isMadame(civilite),
    );
  }
  updateAdresse(adresse: AdressePostale, idLotUpload?: string) {
    return this.prouver(
      'coordonnees',
      ['adresseIndividu'],
      idLotUpload,
      (preuve) => this.coordonnees.updateAdresse({ ...adresse, idLotUpload }, preuve),
      ({ adressePrincipaleDto }) => isTenu(adressePrincipaleDto, adresse),
    );
  }
  updateDonneesFiscales(change: DonneesFiscalesChange) {
    const { villeNaissance, codePaysNaissance, nationalite, dateNaissance } = change;
    return this.prouver(
      'etat-civil',
      ['fiscalIndividu'],
      change.idLotUpload,
      (preuve) => this.coordonnees.updateDonneesFiscales(change, preuve),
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
      ['ibanVirement', 'ibanPrelevement'],
      change.idLotUpload,
      (preuve) => {
        if (type !== 'PREL') this.noterCompte();
        return this.ibanService.putIban({ ...change, ...preuve });
      },
      ({ ibanDto = [] }) => flows.every((flow) => ibanDto.some((compte) => isTenu(compte, { flux: flow, iban }))),
    );
  }

  /** Money for a first account waits until that is checked, also where another one takes its place before. */
  private noterCompte() {
    const isPremier = this.store.selectSnapshot(IndividuState.isPremierCompte);
    const demandes = this.store.selectSnapshot(DemandesState.getDemandes);
    const isAVerifier = !demandes || !!getDemandesParActivite(demandes).ibanVirement;
    this.store.dispatch(new CompteChange(!getCompte(this.individu, 'VIR') || (isAVerifier && isPremier)));
  }

  private relire() {
    return this.store.dispatch(new IndividuRequest(true)).pipe(timeout(LECTURE));
  }

  /** When its answer is lost, the record tells; the new request does where the record held the same before. */
  private prouver(
    page: string,
    ouvre: readonly (keyof Activite)[],
    idLotUpload: string | undefined,
    envoyer: (preuve: CredentialOrSMSCode) => Observable<unknown>,
    isFait: (individu: Individu) => boolean,
  ): EnvoiDossier {
    const lot = idLotUpload
      ? { format: '[a_priori]', generalPlacement: `[${idLotUpload}]` }
      : { format: '[sans_piece_jointe]' };
    return {
      // Whoever takes the first value leaves before the end, which the measuring waits for.
      envoyer: (preuve) => this.tags.publishEnvoi(envoyer(preuve!), lot).pipe(last()),
      chercher: isFait(this.individu!)
        ? () => this.demandes.chercher(({ activites }) => activites.some((un) => ouvre.some((nom) => un[nom])))
        : siFait(() => this.relire().pipe(map(() => isFait(this.individu!)))),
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
      envoyer: () => chacunSonTour(quoi, change$).pipe(mergeMap(() => this.apresChangement.load([record]))),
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

/** A mobile number may be stored under an overseas prefix. */
const isMeme = (quoi: Coordonnee, tenue: string | undefined, valeur: string) =>
  quoi === 'email' ? tenue === valeur : !!tenue?.endsWith(valeur.slice(-9));

const isMadame = (civilite = '') => /^(madame|mme)$/i.test(civilite);
