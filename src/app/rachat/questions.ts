import { type Question } from '@app/core/flux/chemin';
import { type ReponsesRachat } from './reponses';

export interface ContexteQuestions {
  reponses: ReponsesRachat;
  /** The saver may withdraw regularly. */
  isProgrammeOuvert: boolean;
  /** Kinds of savings that a regular withdrawal can draw on. */
  nbSources: number;
  /** Where the money goes needs no question. */
  isReglementConnu: boolean;
}

const adressesOf = (...pages: string[]): Question => pages.map((page) => `/rachat/${page}`);

/** The questions of a withdrawal for this saver, in order. */
export function getQuestionsRachat({
  reponses,
  isProgrammeOuvert,
  nbSources,
  isReglementConnu,
}: ContexteQuestions): Question[] {
  const { depart, frequence } = reponses;
  if (depart?.parcours === 'CONTRAT') {
    return [adressesOf('article83/documents-requis'), adressesOf('article83/pieces-justificatives')];
  }
  const programme = [...(nbSources > 1 ? ['souhait-epargne'] : []), 'montant-periode', 'montant-percu'];
  return [
    ...(depart?.parcours === 'TOTAL' ? [adressesOf('avoirs-eligibles'), adressesOf('documents-requis')] : []),
    ...(depart?.parcours === 'DISPO' && isProgrammeOuvert ? [adressesOf('frequence')] : []),
    frequence?.isProgramme ? adressesOf(...programme) : adressesOf('saisie'),
    isReglementConnu ? [] : adressesOf('coordonnees'),
    adressesOf('recap'),
  ];
}
