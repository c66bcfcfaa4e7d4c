import { type FondVl } from '../fonds/fonds.model';
import { type EtapeOperation, getEtapeDemande, getOrdreSeuil, isSeuilAttendu, type LigneEtape } from './chronologie';
import { getEtapesArbitrage } from './chronologie-arbitrage';
import { getEtapesPaiement, getEtapesRachat, getSuiteRachat } from './chronologie-rachat';
import { getEtapesVersement } from './chronologie-versement';
import { getEtat, getLigneEtat } from './etat';
import { type Genre, getGenre } from './genres';
import { type ContexteRachat, type Operation } from './operation.model';
import { hasPaiement, hasPlacement, isRembourse } from './reglements';

/** The situation of an operation: its request, what may hold it back, the next prices of its funds. */
export interface ContexteOperation extends ContexteRachat {
  fondsVl?: readonly FondVl[];
}

const ETAPES: Record<
  NonNullable<Genre['etapes']>,
  (operation: Operation, contexte: ContexteOperation) => EtapeOperation[]
> = {
  versement: getEtapesVersement,
  retrait: getEtapesRachat,
  arbitrage: (operation, { fondsVl }) => getEtapesArbitrage(operation, fondsVl),
  /** What the employer pays is placed, paid out, or both, as the saver chose: what comes first stands first. */
  lettre: (operation, contexte) => {
    const [demande, ...suite] = getEtapesVersement(operation);
    const placement = hasPlacement(operation) ? suite : [];
    const paiement = hasPaiement(operation) ? getEtapesPaiement(operation, contexte) : [];
    // Savings that fall due are sold first: the rest is placed once that is settled, and paid out.
    return getGenre(operation).lettre === 'echeance'
      ? [demande, ...paiement, ...placement]
      : [demande, ...placement, ...paiement];
  },
};

/**
 * Where an operation stands, stage by stage: none for what was cancelled, waits for a choice, or was asked for by nobody. Money
 * that had come goes back.
 */
export function getEtapesOperation(operation: Operation, contexte: ContexteOperation): EtapeOperation[] {
  if (isRembourse(operation)) return [getEtapeDemande(operation), ...getEtapesPaiement(operation, contexte)];
  const { etapes } = getGenre(operation);
  return !etapes || getLigneEtat(getEtat(operation.statut)).isSansEffet ? [] : ETAPES[etapes](operation, contexte);
}

/** The next stage, in one line: why the operation waits, or on which day it goes on. */
export function getSuite(operation: Operation, contexte: ContexteOperation): LigneEtape | undefined {
  if (isSeuilAttendu(operation)) {
    const date = getOrdreSeuil(operation)?.datePeremption;
    return { key: `suivi#suite.seuil${date ? '_date' : ''}`, date };
  }
  // Of a letter the saver waits for what is paid out: it has an amount of its own.
  const paiement = hasPaiement(operation) && getSuiteRachat(operation, contexte);
  if (paiement) return paiement;
  const [, ...suivantes] = getEtapesOperation(operation, contexte);
  const [suite, apres] = suivantes.filter(({ titre, atteinte, enAttente }) => !atteinte && (titre.date || enAttente));
  const isEnsemble = suite?.titre.key === 'suivi#suite.prelevement' && suite.titre.date === apres?.titre.date;
  return isEnsemble ? { ...suite.titre, key: 'suivi#suite.prelevement_placement' } : suite?.titre;
}
