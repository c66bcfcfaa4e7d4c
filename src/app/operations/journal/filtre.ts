import { type EvenementQuery } from '@app/core/operation';
import { DOCUMENTS, TOUT } from './evenements';

export const CATEGORIES = ['ACTIVREC', 'OPERATION', 'MISE_A_JOUR', 'MISE_A_JOUR_DOC', 'NOTIFICATION'] as const;

/** Savings plans, or retirement contracts: each has its own operations. */
export type FamilleJournal = 'vek' | 'per';

/** The saver's choice of the journal's lines. */
export interface Filtre {
  categorie: (typeof CATEGORIES)[number];
  famille: FamilleJournal;
  /** The kind of operation; empty for all. */
  typeOp: string;
  /** The kind of document, and its year; empty for all. */
  typeDoc: string;
  annee: string;
}

/** The query for the events of a choice. */
export function getQuery({ categorie, typeDoc, annee }: Filtre): Omit<EvenementQuery, 'offset'> {
  if (categorie === 'ACTIVREC') return { categoriePortail: TOUT.join() };
  if (categorie !== 'MISE_A_JOUR_DOC') return { categoriePortail: categorie };
  return {
    categoriePortail: typeDoc || DOCUMENTS.join(),
    ...(annee && { dtDebut: `01/01/${annee}`, dtFin: `31/12/${annee}` }),
  };
}
