import { type StatutCoord } from '../config/config.model';

/** Direct debits from the saver's account, or transfers to it. */
export enum IbanFlux {
  PREL = 'PREL',
  VIR = 'VIR',
}

export type YesNo = 'Y' | 'N';

export interface Mandat {
  id?: string;
  statut: string;
  rum: string;
  ics: string;
  dtSignature?: string;
}

export interface IbanDto {
  id: string;
  flux: `${IbanFlux}`;
  iban: string;
  codeBic: string;
  statut: string;
  mandatDto?: Mandat;
  /** The last change. */
  updated?: string;
}

export interface IndividuProfilDto {
  email?: string;
  origineEmail?: 'SALARIE' | 'ENTREPRISE';
  statutEmail?: `${StatutCoord}`;
  flagConfirmEmail?: boolean;
  flagAdresseMailObligatoire?: boolean;
  idPcoEmail?: string;
  telPortable?: string;
  /** International prefix without "+". */
  indicatifTelPortable?: string;
  statutTelPortable?: `${StatutCoord}`;
  flagConfimTelPortable?: boolean;
  flagTelPortableObligatoire?: boolean;
  idPcoTelPortable?: string;
  telDomicile?: string;
  telBureau?: string;
  /** Statements come by e-mail only. */
  abonnementReleveElectronique?: YesNo;
  codeQuestionnaire?: string;
  dateQuestionnaire?: string;
  dateDernierDepotCGU?: string;
}

export interface IndividuUserDto {
  dateAcceptationCGU?: string;
  estMotPassePersonnaliseUtilisateur?: boolean;
  /** The login before the current one. */
  dtAvantDerConnexionUtilisateur?: string;
}

export interface AdressePostale {
  complementDestinataire?: string;
  complementGeographique?: string;
  voie?: string;
  lieuDit?: string;
  codePostal?: string;
  ville?: string;
  /** In capitals, without accents, as the list of countries has it. */
  pays?: string;
  paysIso3?: string;
  /** Mail came back. */
  estNPAI?: YesNo;
}

/** The answer of `GET /api/individu`. */
export interface Individu {
  id: string;
  login: string;
  idTc: string;
  civilite?: string;
  nom: string;
  prenom: string;
  codeLangue?: string;
  dtNaissance?: string;
  villeNaissance?: string;
  codePaysNaissance?: string;
  /** The code of a country. */
  nationalite?: string;
  idEntreprise: string;
  codeEntreprise: string;
  nomEntreprise: string;
  estIndividuPER?: boolean;
  estIndividuVEK?: boolean;
  estIndividuRentier?: boolean;
  estSoumisOfac?: boolean;
  flagOfacValide?: boolean;
  /** Empty without an opposition; "Decede" for a deceased saver. */
  oppositionIndividu?: string;
  oppositionVVAutorise?: boolean;
  oppositionRachatAutorise?: boolean;
  oppositionArbitrageAutorise?: boolean;
  estNPAIIndividu?: YesNo;
  flagRetraiteJustifiee?: boolean;
  rachatProgrammeAgeLegal?: boolean;
  statutPcoMif?: string;
  nbPcoMifDateDuJour?: number;
  /** The payer of the simulator. */
  priseEnChargeNiv2?: 'ENTREPRISE' | 'SALARIE';
  priseEnChargeNiv3?: 'ENTREPRISE' | 'SALARIE';
  flagAccesNiv2?: boolean;
  flagAccesNiv3?: boolean;
  flagAdhesionAdi?: boolean;
  codeOptionAdi?: string;
  dateAdhesionAdi?: string;
  idEntDivEp?: string;
  idEntDivEpAcces?: string;
  /** The account-aggregation partner is offered. */
  flagWesave?: boolean;
  /** Profiling is accepted. */
  flagProfilage?: boolean;
  estVisionAgregeeActiveeEnt?: boolean;
  loginVisionAgregee?: string;
  dtDerNewsLue?: string;
  idAdressePrincipale?: string;
  /** A value that waits for its code replaces one that the saver had confirmed. */
  isEmailChangedFromProfile?: boolean;
  isMobileChangedFromProfile?: boolean;
  individuProfilDto: IndividuProfilDto;
  individuUserDto: IndividuUserDto;
  adressePrincipaleDto?: AdressePostale;
  ibanDto?: IbanDto[];
  individuFiscaliteDto?: { residenceFiscale?: 'RES' | 'NRES' | 'RESNS' | 'RESCEE'; codePaysFiscalDeclare?: string };
  /** The account keeper, the creditor of direct debits. */
  organisationTCCPDto?: { libelle: string; adresse?: AdressePostale };
}

/** A retirement contract of the saver. */
export interface ContratPer {
  idContrat: string;
  numeroContrat: string;
  libelleContrat: string;
  numeroAffilieRetraite: string;
  idEntreprise: string;
  nomEntreprise: string;
  /** Shown in the profile, and open to no operation. */
  art82?: boolean;
  /** It is paid out as an income. */
  enRente?: boolean;
  /** From this day on. */
  dateRente?: string;
  flagDeployePacte?: boolean;
}

export interface ContratsPer {
  contrats: ContratPer[];
}

export interface IndividuStateModel {
  individu?: Individu;
  contratsPer?: ContratsPer;
  consentements: Consentement[];
  /** There was no account to pay to before the present one, as far as this session has seen. */
  isPremierCompte?: boolean;
}

export const INDIVIDU_INITIAL_STATE: IndividuStateModel = {
  individu: undefined,
  contratsPer: undefined,
  consentements: [],
};

/** Families of consents, in the order in which they are asked for. */
export enum GammeConsentements {
  INDIVIDU = 'Individu',
  INTERET_LEGITIME = 'INTERET_LEGITIME',
  CONSENTEMENT = 'CONSENTEMENT',
  REGLEMENTAIRE = 'REGLEMENTAIRE',
}

/** The consent to the account-aggregation partner. */
export enum IndividuWesaveEnum {
  CONSENTEMENT_AGREGATEUR_WESAVE = 'CONSENTEMENT-AGREGATEUR-WESAVE',
}

export interface Consentement {
  codeProduit: string;
  nomProduit: string;
  /** Absent while the saver was never asked. */
  statut?: boolean;
  gamme?: `${GammeConsentements}`;
  famille?: string;
  dateConsentement?: string;
}
