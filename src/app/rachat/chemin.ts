import { type Depart } from './reponses';

export type Page =
  | 'frequence'
  | 'souhait-epargne'
  | 'montant-periode'
  | 'montant-percu'
  | 'avoirs-eligibles'
  | 'documents-requis'
  | 'saisie'
  | 'coordonnees'
  | 'recap'
  | 'article83/documents-requis'
  | 'article83/pieces-justificatives';

export interface Situation {
  parcours?: Depart['parcours'];
  /** The saver may withdraw regularly. */
  isProgrammeOuvert: boolean;
  isProgramme?: boolean;
  /** Kinds of savings that a regular withdrawal can draw on. */
  nbSources: number;
  hasCompte: boolean;
  isNotairePossible: boolean;
  /** The employer pays all of it itself. */
  isPayeParEmployeur: boolean;
}

/** The pages that still have something to ask this saver, in their order: one with a single answer is passed. */
export function getChemin(situation: Situation): Page[] {
  const { parcours, isProgrammeOuvert, isProgramme, nbSources } = situation;
  if (parcours === 'CONTRAT') return ['article83/documents-requis', 'article83/pieces-justificatives'];
  const coordonnees: Page[] = isReglementConnu(situation) ? [] : ['coordonnees'];
  const frequence: Page[] = parcours === 'DISPO' && isProgrammeOuvert ? ['frequence'] : [];
  if (isProgramme) {
    const source: Page[] = nbSources > 1 ? ['souhait-epargne'] : [];
    return [...frequence, ...source, 'montant-periode', 'montant-percu', ...coordonnees, 'recap'];
  }
  const cas: Page[] = parcours === 'TOTAL' ? ['avoirs-eligibles', 'documents-requis'] : [];
  return [...frequence, ...cas, 'saisie', ...coordonnees, 'recap'];
}

/** Where the money goes needs no question. */
const isReglementConnu = ({ hasCompte, isNotairePossible, isPayeParEmployeur }: Situation) =>
  isPayeParEmployeur || (hasCompte && !isNotairePossible);
