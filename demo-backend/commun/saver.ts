import type { FastifyRequest } from 'fastify';
import type { Alerte, AlerteFonds } from '../../src/app/core/alerte/alerte.model.ts';
import type { Droit } from '../../src/app/core/security/auth.model.ts';
import type { Dispositif, ProfilPilotage, ProjetDivep } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { Consentement, Individu } from '../../src/app/core/individu/individu.model.ts';
import type { Pco } from '../../src/app/core/individu/pco.service.ts';
import type { Evenement, Operation, OperationPer } from '../../src/app/core/operation/operation.model.ts';
import type { Entreprise } from '../../src/app/core/entreprise/entreprise.model.ts';
import type { SalarieDto } from '../../src/app/core/entreprise/salaries.state.ts';
import type { Abonnement, Cotisation } from '../../src/app/core/individu/abonnements.service.ts';
import type { Device } from '../../src/app/core/individu/individu-devices.service.ts';
import type { DemandeVersementPer, InitVersementPer } from '../../src/app/core/versement/per.service.ts';
import type { VersementProgramme } from '../../src/app/core/versement/versement.service.ts';
import type { Dette, PositionsEligibles, RachatProgramme } from '../../src/app/core/rachat/rachat.model.ts';
import type { Boite, Message, FichierMessage } from '../../src/app/aide/messagerie/messagerie.model.ts';
import type { Demande } from '../../src/app/core/demandes/demandes.model.ts';
import type { RendezVous } from '../../src/app/aide/rendez-vous/rendez-vous.service.ts';

/**
 * A saver of the demo, as a plain record: all that each domain answers for this person, so that one
 * `PUT /demo/savers/{login}` sets it.
 */
export interface Saver {
  /** Digits of the password, as read on the keypad. */
  password: string;
  /** The situation that this saver shows, for the list of logins. */
  shows: string;
  individu: Individu;
  connexion?: Connexion;
  /** For an advisor, who logs in for savers: what the advisor may do in their accounts. */
  conseiller?: Droit[];
  plans: Plan[];
  emplois: SalarieDto[];
  /** What their employers do otherwise for this saver, by id. */
  entreprises?: Record<string, Partial<Entreprise>>;
  /** The employer's top-up this year, paid and left. */
  abondement?: { percu: number; restant: number };
  /** The day on which the demo has last moved this saver on; the day before unless told. */
  vecuLe?: string;
  projetsDivep?: ProjetDivep[];
  /** The price of advice, as the tariff says it: free unless told. */
  tarifDivep?: string;
  /** The risk questionnaires that were sent, oldest first. */
  questionnaires?: Pco[];
  /** Newest first. */
  operations?: Operation[];
  /** Who gives the order at hand is on the telephone, with an advisor. Only its draft says so. */
  canal?: 'TELEPHONE';
  /** By operation. */
  ordres?: Record<string, Execution>;
  operationsPer?: OperationContrat[];
  /** The journal, newest first, and what its documents are called, by id. */
  evenements?: Evenement[];
  documents?: Record<string, string>;
  demandes?: DemandeTenue[];
  /** The place of the proof behind the last change of each kind, also where that was cancelled since. */
  changements?: Record<string, number>;
  /** The papers of each upload bundle. */
  lots?: Record<string, PapierRecu[]>;
  /** `premier`: the day from which they are counted, each month or year. */
  versementsProgrammes?: (VersementProgramme & { premier?: string })[];
  rachatsProgrammes?: RachatProgramme[];
  /** What events have freed, each once with an employer. */
  deblocages?: { idOpeInd: string; idEnt: string; idSousMotif: string; date?: string }[];
  /** Events free money online unless told. */
  rachatAnticipe?: PositionsEligibles['rachatAnticipe'];
  /** Debts, paid from withdrawals first. */
  dettes?: Dette[];
  /** The direct debit of the retirement contract. */
  mandatPer?: InitVersementPer['mandat'];
  /** With a `contexte`, it is to be acknowledged after the login. */
  alertes?: Alerte[];
  /** The mailbox at customer service, newest first; the usual one unless told. */
  courrier?: MessageTenu[];
  /** Calls that customer service will make, by id. */
  rendezVous?: Record<string, RendezVous>;
  /** Alerts that the saver has closed, by id. */
  alertesEteintes?: string[];
  /** Answers leave out all that they may: the members are null, or absent. */
  trous?: 'null' | 'absent';
  /** Alerts that the saver has asked for on a fund. */
  alertesFonds?: AlerteFonds[];
  /** Browsers and phones; each login leaves one. */
  terminaux?: Device[];
  /** The usual ones, unanswered, unless told. */
  consentements?: Consentement[];
  /** Settings of the account keeper for this saver. */
  parametres?: Record<string, string>;
  /** Paid services of the retirement simulator. */
  abonnements?: Abonnement[];
  /** Bills of the subscriptions, with their period. */
  factures?: string[];
  /** Contributions to retirement contracts; none unless told. */
  cotisations?: Cotisation[];
  /** How operations are proved: by SMS unless told, where there is a mobile. */
  securisation?: 'sms' | 'motDePasse';
}

/** Parts held of a fund until a due date. Money that moves changes these; amounts are always worked out from them. */
export interface Avoir {
  idFonds: string;
  nbParts: number;
  /** yyyy-MM-dd; absent for what is available now. */
  echeance?: string;
  /** The euros that were paid in for it; absent until it moves. */
  verse?: number;
}

/** A plan of a saver: what it is, since when, and what it holds. */
export interface Plan extends Omit<Dispositif, 'mtBrut' | 'mtBrutDispo' | 'positionsSalarieFondsDto'> {
  /** yyyy-MM-dd. */
  ouvertLe: string;
  avoirs: Avoir[];
  /** What it held before, each until the end of a day, oldest first. */
  passe?: { jusque: string; avoirs: Avoir[] }[];
  /** Funds of which nothing can be withdrawn. */
  fondsSansRetrait?: string[];
  /** The funds that take money, where these are not the usual ones. */
  offre?: string[];
  /** Of a compartment of a retirement contract: how the saver had it managed. */
  gestion?: GestionPer;
  /** Of a retirement contract: from this day on it is paid out as an income. It takes no order any more. */
  dateRente?: string;
  /** Until the end of this day its interest is paid. */
  interetsAu?: string;
  /** Of a piloted plan: what its funds still follow, since money was under way when its risk or its date changed. */
  pilotageSuivi?: ProfilPilotage;
}

export interface GestionPer {
  codeInvestissement: 'LS' | 'DR' | 'GE';
  codeProfilInvestissement: string;
  /** Where payments go from now on, in percent by fund. */
  versements?: Record<string, number>;
}

/** An operation of a retirement contract. */
export interface OperationContrat extends OperationPer {
  idContrat: string;
  numAffilie: string;
  /** Its compartment, and the day on which it was asked for. */
  idDispositif?: string;
  demandeLe?: string;
  /** A regular payment: the day of its next debit. */
  prochain?: { jour: string; versement: DemandeVersementPer };
}

/** A login: the questions of its pages, and the answers. */
export interface Connexion {
  /** A code is sent by SMS. */
  codeSms?: boolean;
  motDePasseASecuriser?: boolean;
  /** A new device is asked about; elsewhere the saver has answered before, so that the demo opens at once. */
  appareilInconnu?: boolean;
  /** Host name of the site that holds the account. */
  domain?: string;
  unsupportedApp?: boolean;
  /** The saver's last login. */
  derniere?: string;
  /** How long a session lives after its last call, an hour unless told. */
  secondes?: number;
}

/** Parts that an order takes out of a plan, below zero, or puts into it, once the price of its day is known. */
export interface MouvementParts {
  idDispositif: string;
  idFonds: string;
  nbParts: number;
  /** The value of these parts, in euros, whatever the direction. */
  montant: number;
  /** What was paid in for them. */
  verse?: number;
  /** yyyy-MM-dd; absent for what is available. */
  echeance?: string;
  /** New money is locked from the day of its price on. */
  isNeuf?: boolean;
  /** The last day on which its plan frees what it held when this was ordered. */
  liberation?: string;
  /** "ABD" for the employer's top-up, "VV" for a payment. */
  origineAvoirs?: string;
  /** The instruction that tells it. */
  ligne?: string;
  /** The day of its price; absent while the order waits for something. */
  execution?: string;
}

/** What a recorded order has still to do to the plans. Until then the parts that it sells are held back. */
export interface Execution {
  mouvements: MouvementParts[];
  /** What it has sold already: who buys with that pays nothing in. */
  vendus?: MouvementParts[];
  /** How a compartment of a contract is managed from then on. */
  gestion?: GestionPer;
  /** The project as it was before an advised order. */
  projet?: ProjetDivep;
  /** The funds of a piloted plan follow another risk or date: those before. */
  pilotage?: { idDispositif: string; avant?: ProfilPilotage };
  /** It brings money to piloted plans whose risk or date has changed since, or may give some back: those before, by plan. */
  pilotagesAvant?: Record<string, ProfilPilotage | undefined>;
}

/** A request with what the record said before: that comes back when it is cancelled. */
export interface DemandeTenue extends Demande {
  avant?: Partial<Individu>;
  dateCreation?: string;
  /** The day on which its last paper came. */
  completeLe?: string;
  /** The retirement contract that it asks to have paid out: as an income, or early. */
  idContrat?: string;
  /** The one into which it asks to bring savings. */
  versContrat?: string;
  /** How that income is paid: the code of its frequency, and whether it goes on for the husband or wife. */
  rente?: { periodicite: string; isReversible: boolean };
  /** The bundles that hold its papers. */
  lots?: string[];
}

/** A file, and the pack of the legal basis that it answers. */
export interface PapierRecu {
  name: string;
  size: number;
  packId: string;
}

/** A message as it is kept, with its attachments. */
export interface MessageTenu extends Message {
  dossier: Boite;
  pieces?: FichierMessage[];
  /** Customer service has answered it. */
  isRepondu?: boolean;
}

declare module 'fastify' {
  interface FastifyRequest {
    saver?: Saver;
  }
}

/** The saver whose session the request carries. */
export function saverOf(request: FastifyRequest): Saver {
  if (!request.saver) throw new Error('Outside /api there is no saver');
  return request.saver;
}
