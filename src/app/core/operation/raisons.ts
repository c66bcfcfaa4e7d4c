import { isPourOperation } from '../demandes/demandes.model';
import { type Action, type ContexteRachat } from './operation.model';

/** What a withdrawal itself tells of its payment. */
export interface Faits {
  isAProuver: boolean;
  /** The notary's account comes with the papers, also for money that needs none. */
  isSansNotaire: boolean;
  /** Its size, or its request, tells that it is checked. */
  isVerifie: boolean;
  isSeuil: boolean;
  /** A creditor is still to be paid. */
  hasDette: boolean;
  /** The employer pays it back, or the first part of it. */
  isEmployeur: boolean;
  isSansCompte: boolean;
  /** Nobody knows whether there was one before, which would be paid to meanwhile. */
  isCompteAVerifier: boolean;
  /** There was none: the money waits for it. */
  isPremierCompte: boolean;
  /** It should have arrived by now, and has not left. */
  isEnRetard: boolean;
}

/** Why money is not simply paid to the saver's account. */
export interface Raison {
  tient: (faits: Faits, contexte: ContexteRachat) => boolean | undefined;
  /** Nobody knows how long that takes. */
  isSansJour?: true;
  /** It holds what we pay alone: what an employer pays itself comes on its day. */
  isPourNous?: true;
  /** Names its text among the stages, and on the home. Without one it has a stage, or a line, of its own. */
  etape?:
    | 'attente_notaire'
    | 'opposition'
    | 'attente_ofac'
    | 'verification_ofac'
    | 'retention'
    | 'attente_creance'
    | 'iban_absent'
    | 'premier_compte'
    | 'compte_a_verifier'
    | 'compte_sans_papiers'
    | 'en_retard'
    | 'label_ent_pay_detail'
    | 'iban_international';
  /** Names its text on the last page of a withdrawal. */
  arrivee?:
    | 'papiers'
    | 'naissance'
    | 'identite'
    | 'verification'
    | 'seuil'
    | 'dette'
    | 'premier_compte'
    | 'compte'
    | 'inconnue';
  /** The saver's next step. */
  action?: Action;
}

const APPELER: Action = { texte: 'suivi#action.contact', page: ['/customerService'], isAppel: true };

/** The first that holds is told: what the saver can do comes before what others do. */
const RAISONS: readonly Raison[] = [
  {
    tient: (_, { isOppose }) => isOppose,
    isSansJour: true,
    etape: 'opposition',
    arrivee: 'inconnue',
    action: APPELER,
  },
  {
    // It is sent with the papers of that request.
    tient: ({ isSansNotaire }, { ds }) => isSansNotaire && !!ds && isPourOperation(ds),
    isSansJour: true,
    etape: 'attente_notaire',
  },
  {
    tient: ({ isSansNotaire }) => isSansNotaire,
    isSansJour: true,
    etape: 'attente_notaire',
    action: APPELER,
  },
  {
    tient: (_, { isAlertOfac, isOfacVerifie }) => isAlertOfac && !isOfacVerifie,
    isSansJour: true,
    etape: 'attente_ofac',
    arrivee: 'naissance',
    action: { texte: 'suivi#action.naissance', page: ['/profil/etat-civil'] },
  },
  {
    tient: ({ isSansCompte }) => isSansCompte,
    isSansJour: true,
    isPourNous: true,
    etape: 'iban_absent',
    arrivee: 'inconnue',
    action: { texte: 'suivi#action.compte', page: ['/profil/coordonnees-bancaires'] },
  },
  { tient: (_, { isAlertOfac }) => isAlertOfac, isSansJour: true, etape: 'verification_ofac', arrivee: 'identite' },
  { tient: ({ isVerifie }) => isVerifie, isSansJour: true, etape: 'retention', arrivee: 'verification' },
  { tient: ({ isSeuil }) => isSeuil, isSansJour: true, arrivee: 'seuil' },
  {
    tient: ({ hasDette }) => hasDette,
    isSansJour: true,
    isPourNous: true,
    etape: 'attente_creance',
    arrivee: 'dette',
  },
  // Whichever comes last, its papers or the account's, tells the day.
  {
    tient: ({ isAProuver, isCompteAVerifier }) => isAProuver && isCompteAVerifier,
    isSansJour: true,
    isPourNous: true,
    arrivee: 'inconnue',
  },
  // Papers have a message of their own: what holds the money longer is told before them.
  { tient: ({ isAProuver, isSansNotaire }) => isAProuver || isSansNotaire, isSansJour: true, arrivee: 'papiers' },
  {
    tient: ({ isCompteAVerifier }, { isCompteSansPapiers }) => isCompteAVerifier && isCompteSansPapiers,
    isSansJour: true,
    isPourNous: true,
    etape: 'compte_sans_papiers',
    action: { texte: 'suivi#action.papiers', page: ['/profil/coordonnees-bancaires'] },
  },
  {
    tient: ({ isPremierCompte }) => isPremierCompte,
    isSansJour: true,
    isPourNous: true,
    etape: 'premier_compte',
    arrivee: 'premier_compte',
  },
  {
    tient: ({ isCompteAVerifier }) => isCompteAVerifier,
    isSansJour: true,
    isPourNous: true,
    etape: 'compte_a_verifier',
    arrivee: 'compte',
  },
  { tient: ({ isEnRetard }) => isEnRetard, etape: 'en_retard', action: APPELER },
  { tient: ({ isEmployeur }) => isEmployeur, etape: 'label_ent_pay_detail' },
  { tient: (_, { isInconnu }) => isInconnu, isSansJour: true, arrivee: 'inconnue' },
  { tient: (_, { warningIbanInter }) => warningIbanInter, etape: 'iban_international' },
];

export const getRaisons = (faits: Faits, contexte: ContexteRachat) =>
  RAISONS.filter(({ tient, isPourNous }) => tient(faits, contexte) && !(isPourNous && faits.isEmployeur));
