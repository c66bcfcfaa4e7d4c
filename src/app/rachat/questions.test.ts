import { expect, test } from 'vitest';
import { getQuestionsRachat, type ContexteQuestions } from './questions';
import { type ReponsesRachat } from './reponses';

const DISPO: ReponsesRachat = { depart: { parcours: 'DISPO' } };
const CAS: ReponsesRachat = { depart: { parcours: 'TOTAL', idSousMotif: '1', date: '2026-01-01', idEnt: '' } };
const CONTRAT: ReponsesRachat = {
  depart: { parcours: 'CONTRAT', idSousMotif: '1', date: '2026-01-01', idContrat: '' },
};
const MENSUEL: ReponsesRachat = {
  ...DISPO,
  frequence: { isProgramme: true, periodicite: 'Mensuelle', premiere: '2026-01-15', idEnt: '', epargne: 'es' },
};

test.each<[string, ReponsesRachat, Partial<ContexteQuestions>, string]>([
  ['to a known account', DISPO, {}, 'saisie|-|recap'],
  ['without an account', DISPO, { isReglementConnu: false }, 'saisie|coordonnees|recap'],
  [
    'for an event, perhaps to a notary',
    CAS,
    { isReglementConnu: false, isProgrammeOuvert: true },
    'avoirs-eligibles|documents-requis|saisie|coordonnees|recap',
  ],
  ['once or regularly', DISPO, { isProgrammeOuvert: true }, 'frequence|saisie|-|recap'],
  [
    'every month, in as many steps',
    MENSUEL,
    { isProgrammeOuvert: true },
    'frequence|montant-periode montant-percu|-|recap',
  ],
  [
    'from one of two kinds of savings',
    MENSUEL,
    { isProgrammeOuvert: true, nbSources: 2 },
    'frequence|souhait-epargne montant-periode montant-percu|-|recap',
  ],
  ['a retirement contract', CONTRAT, {}, 'article83/documents-requis|article83/pieces-justificatives'],
])('%s', (_, reponses, changes, pages) => {
  const questions = getQuestionsRachat({
    reponses,
    isProgrammeOuvert: false,
    nbSources: 1,
    isReglementConnu: true,
    ...changes,
  });
  expect(questions.map((adresses) => adresses.join(' ').replaceAll('/rachat/', '') || '-').join('|')).toBe(pages);
});
