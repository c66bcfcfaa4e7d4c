import {
  type Activite,
  attendPapiers,
  type Demande,
  DemandeServiceEnum,
  isRachatContrat,
} from '../demandes/demandes.model';
import { filtrePieceRejete, isRibNotaire } from '../juridique/juridique-utils';
import { type ProgrammeLimite } from '../rachat/rachat.model';
import { isCeSoir } from '../utils/dates';
import {
  getLimite,
  getPageBulletin,
  isDemandee,
  isLimitePassee,
  isParDefaut,
  isSansJours,
  isSansReponse,
} from './lettres';
import { isDispoNotaire, isPerimee, type LigneEtape, TIMELINE } from './chronologie';
import { getPartPayee, getStatutRachat, hasRefus } from './chronologie-rachat';
import { type ContexteOperation, getSuite } from './etapes';
import { type Etat, getEtat, getEtatDemande, getLigneEtat, sansDemande, isComptabilisee } from './etat';
import { type GenreOrdre, getGenre, getOrdrePer } from './genres';
import { getCleGenre, getCleLibelle, getNomPer, getNomPlan } from './libelle';
import { type Action, type Operation, type OperationPerResume } from './operation.model';
import { getAjout, getMontantConnu, hasPaiement, isRembourse } from './reglements';

/** Something that the saver asked for, in one line: what, how much, where it stands, what comes next, what to do. */
export interface Suivi {
  id: string;
  /** The text that names it, and the one of its kind where it has none. */
  nom: string;
  genre: string;
  /** What the saver has ordered, and could order twice: nothing for what others have started, and for requests. */
  ordre?: GenreOrdre;
  /** Its plans, its employer and the fund that it is about: told as its `lieu` where another line has the same name. */
  plans?: string;
  idEnt?: string;
  fonds?: string;
  lieu?: string;
  /** The pockets of these plans. */
  poches?: string;
  /** The event that releases its money: told as its `cas` in the same way. */
  evenement?: string;
  cas?: string;
  /** The day on which the saver asked for it, and its reference, which tells it from others of the same name and day. */
  demande?: { jour?: string; reference?: string };
  precisions?: LigneEtape[];
  montant?: number;
  isEstime?: boolean;
  /** The employer's top-up. */
  abondement?: number;
  jours?: number;
  etat: Etat;
  /** The next stage, and its day; of what is over, what of it was paid out. */
  suite?: LigneEtape;
  /** The saver's next step. */
  action?: Action;
  /** Where else it is told in full. */
  lien?: Action;
  /** The last day to do it. */
  limite?: string;
  /** The record that opens in full; without it, the whole line leads to the action. */
  detail?: { operation: Operation } | { per: OperationPerResume };
}

const SUITE = 'suivi#suite.';
const GENRE = 'suivi#genre.';
/** Sorts after every day. */
const JAMAIS = '9999';

const attendEpargnant = ({ action }: Suivi) => !!action;
/** A letter that can still be answered. */
export const attendChoix = (suivi: Suivi) => suivi.etat === 'choix' && attendEpargnant(suivi);

/** Sorts orders that wait for the saver first, by their last day. */
export const trierSuivis = (suivis: Suivi[]) =>
  [...suivis].sort(
    (a, b) =>
      Number(attendEpargnant(b)) - Number(attendEpargnant(a)) || (a.limite ?? JAMAIS).localeCompare(b.limite ?? JAMAIS),
  );

/**
 * Lines whose names read alike say what they differ in: their plans, their employer, their fund, their event, their reference.
 * Each tells its day. `lire` gives the text of the first key that has one.
 */
export function distinguer(
  suivis: Suivi[],
  getEmployeur: (idEnt?: string) => string | undefined,
  lire: (cles: string[]) => string,
): Suivi[] {
  const noms = suivis.map(({ nom, genre }) => lire([nom, genre]));
  const situes = suivis.map((suivi, i) => {
    const homonymes = suivis.filter((_, j) => noms[j] === noms[i]);
    const differe = (en: 'plans' | 'idEnt' | 'fonds' | 'evenement') =>
      homonymes.some((autre) => autre[en] !== suivi[en]);
    const isPoche = homonymes.some(({ plans, poches }) => plans === suivi.plans && poches !== suivi.poches);
    const lieux = [
      isPoche ? suivi.poches : differe('plans') && suivi.plans,
      differe('idEnt') && getEmployeur(suivi.idEnt),
      differe('fonds') && suivi.fonds,
    ];
    const cas = differe('evenement') ? suivi.evenement : undefined;
    return { ...suivi, lieu: lieux.filter(Boolean).join(', '), cas };
  });
  const dits = situes.map(({ lieu, cas, demande }, i) => JSON.stringify([noms[i], lieu, cas, demande?.jour]));
  return situes.map((suivi, i) => {
    const isSeul = dits.indexOf(dits[i]) === dits.lastIndexOf(dits[i]);
    return { ...suivi, precisions: preciser(suivi, isSeul) };
  });
}

function preciser({ demande: { jour, reference } = {} }: Suivi, isSeul: boolean): LigneEtape[] {
  return [
    ...(jour ? [{ key: 'suivi#demande_le', date: jour }] : []),
    ...(reference && !isSeul ? [{ key: `${TIMELINE}reference`, reference }] : []),
  ];
}

/** So many lines are in sight: three, or all that wait for the saver and the latest order. A single one is never hidden. */
export function getNombreVisible(suivis: Suivi[]): number {
  const nombre = Math.max(3, suivis.filter(attendEpargnant).length + 1);
  return suivis.length === nombre + 1 ? suivis.length : nombre;
}

/** The request that goes with an operation: the operation names it, or it names the operation. */
export const getDemande = ({ idOpeInd, idDS, referenceDS }: Operation, demandes: Demande[]) =>
  demandes.find(
    (demande) => (!!idDS && String(demande.id) === idDS) || (!!referenceDS && demande.referenceDS === referenceDS),
  ) ?? demandes.find(({ activites }) => activites.some(({ rachat }) => rachat?.idOi === idOpeInd));

/**
 * The request that its papers go to. The notary's account goes with the papers of the event, and so does that of money which
 * was available before: until it has come, and again once it was refused.
 */
export function getDossier(operation: Operation, demandes: Demande[]): Demande | undefined {
  const sienne = getDemande(operation, demandes);
  if (!isDispoNotaire(operation) || (sienne && getEtatDemande(sienne) === 'papiers')) return sienne;
  const getRibs = ({ rachat, piecesJustif = [] }: Activite) =>
    rachat?.codeSsMotif === operation.codeMotifDeblocage ? piecesJustif.filter(isRibNotaire) : [];
  const prendRib = (demande: Demande) => {
    const ribs = demande.activites.flatMap(getRibs);
    return operation.dateNumerisation ? attendPapiers(demande) && ribs.some(filtrePieceRejete) : ribs.length > 0;
  };
  return demandes.find(prendRib) ?? sienne;
}

const REFUSES = 'suivi#action.papiers_refuses';

const envoyerPapiers = (demande: Demande): Action => ({
  texte: hasRefus(demande) ? REFUSES : 'suivi#action.papiers',
  page: ['/upload'],
  params: { reference: String(demande.id) },
});

/** One of those that come back regularly: nobody has asked for it on its day. */
const isSuivante = ({ codeLibelleComm = '', canalValidation }: Operation) =>
  /_PROG$/.test(codeLibelleComm) && !canalValidation;

/** Until when a letter can be answered. */
export const direLimite = (limite?: string): LigneEtape | undefined =>
  limite ? { key: `${SUITE}limite${isCeSoir(limite) ? '_ce_soir' : ''}`, limite } : undefined;

/** An operation, finished or not. */
export function getSuivi(operation: Operation, contexte: ContexteOperation): Suivi {
  const { idOpeInd, statut, cetNbJoursTransferables: siens, cetNbJoursTransferablesAbd: ajoutes } = operation;
  // The employer may offer days where the saver has none.
  const jours = siens === 0 ? ajoutes : siens;
  const { instructions = [], operationCollective: collective } = operation;
  const citer = (noms: string[]) => [...new Set(noms)].filter(Boolean).join(', ');
  const ajout = getAjout(operation);
  const isRendu = isRembourse(operation);
  // What is paid out is over once it has arrived, not when it is booked.
  const isDu =
    (isRendu || (isComptabilisee(operation) && hasPaiement(operation))) &&
    !getStatutRachat(operation, contexte).isArrive;
  const lu = isPerimee(operation)
    ? 'perimee'
    : isDu && isRendu
      ? 'remboursement'
      : getEtat(isDu ? 'VALIDE' : statut, contexte.ds);
  const { isDemande, lettre, ordre, montant: mesure } = getGenre(operation);
  const { montant, isEstime } = getMontantConnu(operation);
  const etat = isDemande || lettre ? lu : sansDemande(lu);
  const suivi = {
    id: idOpeInd,
    idEnt: operation.idEnt,
    plans: collective?.titreDispositif1 ?? citer(instructions.map((une) => getNomPlan(une))),
    poches: citer(instructions.map(({ nomDispositif }) => nomDispositif)),
    fonds: collective?.libelleFonds1,
    evenement: operation.codeMotifDeblocage,
    nom: getCleLibelle(operation, 'listes'),
    genre: getCleGenre(operation),
    ordre: isRendu ? undefined : ordre,
    demande: isDemandee(operation)
      ? { jour: isSuivante(operation) ? undefined : operation.dateDeLaDemande, reference: idOpeInd }
      : undefined,
    montant,
    // Nothing changes any more in what is over.
    isEstime: isEstime && !getLigneEtat(etat).isFini,
    // A top-up that comes by itself is the amount.
    abondement:
      ['annulee', 'remboursement', 'perimee'].includes(etat) || mesure === 'abondement'
        ? undefined
        : ajout?.net || ajout?.montant,
    etat,
    detail: { operation },
  };
  const page = getPageBulletin(operation);
  if (['choix', 'annulee'].includes(etat) && isSansJours(operation)) return { ...suivi, etat: 'rien' };
  if (page && ['choix', 'annulee'].includes(etat) && isSansReponse(operation))
    return { ...suivi, jours, etat: 'passee', suite: { key: `${SUITE}defaut` } };
  if (etat === 'choix' && page) {
    const date = getLimite(operation);
    return { ...suivi, detail: undefined, jours, suite: direLimite(date), action: { page }, limite: date };
  }
  if (etat === 'papiers') return { ...suivi, action: envoyerPapiers(contexte.ds!) };
  // Nothing of what fell due was left.
  if (etat === 'annulee' && lettre === 'echeance') return { ...suivi, suite: { key: `${SUITE}parti` } };
  const suite = getLigneEtat(etat).isFini ? getPartPayee(operation) : getSuite(operation, contexte);
  return {
    ...suivi,
    etat: etat === 'acceptee' && isParDefaut(operation) ? 'defaut' : etat,
    suite,
    action: suite?.action,
  };
}

/** No plan holds the money of a contract between the sale and the purchase. Later payments sell nothing. */
export const isEntreDeux = (per: OperationPerResume) =>
  getEtat(per.codeStatutOperation) === 'acceptee' &&
  getOrdrePer(per.codeRegroupementOperation) === 'arbitrage' &&
  per.codeRegroupementOperation !== 'PAR';

/** An operation of a retirement contract. */
export function getSuiviPer(per: OperationPerResume): Suivi {
  const ordre = getOrdrePer(per.codeRegroupementOperation);
  const lu = getEtat(per.codeStatutOperation);
  const etat = ordre ? lu : sansDemande(lu);
  const attendCheque = etat === 'enregistree' && hasBordereau(per);
  // No record tells the days of a sale and a purchase.
  const suite = (attendCheque && 'cheque') || (isEntreDeux(per) && 'entre_deux');
  return {
    id: `${per.idContrat}/${per.referenceOperation}`,
    nom: getNomPer(per.codeRegroupementOperation),
    genre: `${GENRE}autre`,
    ordre,
    demande: ordre && { jour: per.dateOperation, reference: per.referenceOperation },
    montant: per.montantOperation,
    etat,
    suite: suite ? { key: SUITE + suite } : undefined,
    detail: ['LPE', 'ALL'].includes(per.codeDetailOperation ?? '') ? { per } : undefined,
  };
}

/** A regular withdrawal that has paid nothing yet: from then on each of its payments is a line. */
export const getSuiviProgramme = ({
  id,
  idEnt,
  montant,
  prochainMontant,
  dateMiseEnPlace: jour,
  dateProchaineExecution: date,
  isEnAttente,
  isIncertain,
}: ProgrammeLimite): Suivi => ({
  id: `programme/${id}`,
  idEnt,
  nom: `${GENRE}RACHAT_PROG`,
  genre: `${GENRE}autre`,
  demande: { jour },
  montant: prochainMontant,
  isEstime: isIncertain || prochainMontant !== montant,
  etat: 'enregistree',
  suite: date || isEnAttente ? { key: `${SUITE}programme${isEnAttente ? '_attend' : ''}`, date } : undefined,
  lien: { page: ['/profil/operations'] },
});

/** The form that goes with a cheque can be had. */
export const hasBordereau = ({ codeDetailOperation = '' }: OperationPerResume) =>
  ['PDF', 'ALL'].includes(codeDetailOperation);

/** A request of its own, like a new address; nothing for one that is about no papers. */
export function getSuiviDemande(demande: Demande): Suivi | undefined {
  const etat = getEtatDemande(demande);
  const rachat = demande.activites.find((activite) => activite.rachat)?.rachat;
  const genre = demande.activites.some(isRachatContrat)
    ? 'rachat_contrat'
    : Object.values(DemandeServiceEnum).find((kind) => demande.activites.some((un) => un[kind]));
  return (
    etat && {
      id: String(demande.id),
      nom: `suivi#demande.${genre ?? demande.type}`,
      genre: 'suivi#demande.autre',
      etat,
      evenement: rachat?.codeSsMotif,
      // As the page of its papers has it: that of the withdrawal, where it is for one.
      demande: { jour: rachat?.dateDemande, reference: rachat?.idOi || demande.referenceDS },
      // The whole line leads there.
      suite: hasRefus(demande) ? { key: REFUSES } : undefined,
      action: etat === 'papiers' ? envoyerPapiers(demande) : undefined,
      // It can be cancelled there.
      lien: envoyerPapiers(demande),
    }
  );
}

export const isFini = ({ etat }: Suivi) => !!getLigneEtat(etat).isFini;

/** The saver can still take it back. */
export const isAnnulable = (operation: Operation, suivi: Suivi) =>
  !!operation.operationAnnulable && !isFini(suivi) && !isComptabilisee(operation) && !isLimitePassee(operation);

/** The saver's own order is under way, and can't be taken back any more. */
export const isTropTard = (operation: Operation, suivi: Suivi) =>
  !!suivi.ordre && operation.operationAnnulable === false && !isFini(suivi) && !isComptabilisee(operation);
