import { type Droit } from '../security/auth.model';
import { addDaysToDate, addWorkingDaysToDate, getLatest, isMinuit } from '../utils/dates';
import { attendReponse } from './etat';
import { getGenre } from './genres';
import { type Operation } from './operation.model';

export interface LigneInstruction {
  idDispositif: string;
  idFonds: string;
  valeur: number;
  /** "ABD": the same line for the employer's top-up days. */
  origineAvoirs?: 'ABD';
}

/** The saver's choice for a bonus: paid out, invested, or both. */
export interface ChoixPrime {
  /** Absent when all is invested. The employer may pay by itself. */
  reglement?: { type: 'VIROUT' | 'CHQOUT' | 'ENTPAY'; montant: number };
  /** In euros, without what the employer adds. */
  instructions: LigneInstruction[];
}

/** Beyond these, days that go to a retirement plan count as income. */
export const JOURS_EXONERES = 10;

/** Days that become savings. */
export interface ChoixJours {
  /** In percent of the whole, or in euros. */
  valType: 'pourcentage' | 'montant';
  instructions: LigneInstruction[];
  nombreJours: number;
  nombreJoursAbd: number;
}

/** Savings that fall due. */
export interface ChoixEcheance {
  /** Shares in percent, with two decimals. */
  instructions: { idInstruction: string; pourcentage: number }[];
  pourcentageDefaut: number;
}

/** The recorded form. */
export interface BulletinEnregistre {
  statut: Operation['statut'];
  idOpeInd: string;
  idEnt: string;
  nomEntreprise?: string;
  dateDeLaDemande?: string;
}

/** Who erases an answer must be able to give another one. */
export const DROITS_EFFACER: readonly Droit[] = ['bulletinOptions.modifier', 'individuOperation.valider'];

/** Which bonus it is: "intéressement" or "participation". */
export const getPrime = ({ casDeGestion }: Pick<Operation, 'casDeGestion'> = {}) =>
  casDeGestion === 'INT' ? 'INT' : 'RSP';

/** The last day to answer: a legal maturity has its own. */
export const getLimite = (operation: Operation) => {
  const { dateLimiteSaisieInternet, dateLimiteRetourBO } = operation.operationCollective ?? {};
  return getGenre(operation).lettre === 'echeance' ? dateLimiteSaisieInternet : dateLimiteRetourBO;
};

/** The last of the days on which an answer is carried out. */
export const getJourPrevu = ({ datePrevComptaFCP, datePrevComptaCCB, operationCollective }: Operation) =>
  getLatest([datePrevComptaFCP, datePrevComptaCCB, operationCollective?.dateAttente]);

/** What becomes of the money that a letter is about begins on the first open day after its deadline. */
export function getJourDepart(operation: Operation): Date | undefined {
  const limite = getLimite(operation);
  return limite ? addWorkingDaysToDate(addDaysToDate(limite, 1), 0) : undefined;
}

/** Whether the deadline has passed in Paris. */
export function isPassee(limite: string): boolean {
  const maintenant = new Date().toLocaleString('sv-SE', { timeZone: 'Europe/Paris' });
  const fin = new Date(limite).toISOString().replace('T', ' ');
  return isMinuit(limite) ? fin.slice(0, 10) < maintenant.slice(0, 10) : fin.slice(0, 19) < maintenant;
}

export function isLimitePassee(operation: Operation) {
  const limite = getLimite(operation);
  return operation.isOuverte === undefined ? !!limite && isPassee(limite) : !operation.isOuverte;
}

/** A letter that is not among the open ones can't be answered any more. */
export const clore = (lettre: Operation): Operation =>
  attendReponse(lettre) ? { ...lettre, isOuverte: false } : lettre;

/** The deadline has passed without an answer: nobody has asked for what is carried out. */
export const isParDefaut = ({ canalValidation }: Pick<Operation, 'canalValidation'>) => canalValidation === 'DEFAUT';

/** Nobody has answered in time: the default holds, or the days stay where they are. */
export const isSansReponse = (operation: Operation) =>
  isParDefaut(operation) ||
  (isLimitePassee(operation) &&
    (attendReponse(operation) || (operation.statut === 'ANNULE' && getGenre(operation).lettre === 'jours')));

/** Operations that somebody asked for. A letter that waits for an answer is none. */
export const isDemandee = (operation: Operation) =>
  !!getGenre(operation).isDemande && !attendReponse(operation) && !isSansReponse(operation);

/** Neither the saver nor the employer has days to place: there is nothing to choose. */
export const isSansJours = (operation: Operation) =>
  getGenre(operation).lettre === 'jours' &&
  operation.cetNbJoursTransferables === 0 &&
  !operation.cetNbJoursTransferablesAbd;

/** Nobody has answered yet: without an answer it pays out the savings that it is about. */
export const isPayeSansReponse = (operation: Operation) =>
  attendReponse(operation) && operation.operationCollective?.optionDefautEcheanceLegale === 'REMB';

/** The employer wrote a letter, or sends something with it. */
export const hasLettre = ({ operationCollective }: Operation) =>
  !!operationCollective?.motEntreprise || !!operationCollective?.encarts;

const PAGES = { prime: 'prime', jours: 'transfert-cet', echeance: 'amed' };

/** Where a letter of the employer is answered; nothing for other operations. */
export function getPageBulletin(operation: Pick<Operation, 'type' | 'casDeGestion' | 'idOpeInd'>) {
  const { lettre } = getGenre(operation);
  return lettre && ['/', PAGES[lettre], operation.idOpeInd];
}

/** Whether an address is that of any letter's pages. */
export const isPageBulletin = (adresse: string) => Object.values(PAGES).includes(adresse.split('/')[1]);
