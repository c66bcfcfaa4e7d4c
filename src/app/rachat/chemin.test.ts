import { expect, test } from 'vitest';
import { getChemin, type Situation } from './chemin';

const usuelle: Situation = {
  parcours: 'DISPO',
  isProgrammeOuvert: false,
  nbSources: 0,
  nbCartes: 1,
  hasCompte: true,
  isNotairePossible: false,
  isPayeParEmployeur: false,
};

test.each<[string, Partial<Situation>, string]>([
  ['all that is available, to a known account', { choix: 'TOTAL' }, 'choix-remboursement recap validation'],
  ['a part of one plan', { choix: 'PARTIEL' }, 'choix-remboursement saisie-detail recap validation'],
  [
    'a part of several plans, without an account',
    { choix: 'PARTIEL', nbCartes: 2, hasCompte: false },
    'choix-remboursement saisie coordonnees recap validation',
  ],
  [
    'the employer pays',
    { choix: 'TOTAL', hasCompte: false, isPayeParEmployeur: true },
    'choix-remboursement recap validation',
  ],
  [
    'an early release that a notary may receive',
    { parcours: 'TOTAL', choix: 'TOTAL', isNotairePossible: true, isProgrammeOuvert: true },
    'avoirs-eligibles documents-requis choix-remboursement coordonnees recap validation',
  ],
  [
    'every month',
    { isProgrammeOuvert: true, isProgramme: true, nbSources: 1 },
    'frequence montant-periode montant-percu recap',
  ],
  [
    'every month, from one of two kinds of savings',
    { isProgrammeOuvert: true, isProgramme: true, nbSources: 2, hasCompte: false },
    'frequence souhait-epargne montant-periode montant-percu coordonnees recap',
  ],
  ['a retirement contract', { parcours: 'CONTRAT' }, 'article83/documents-requis article83/pieces-justificatives'],
])('%s', (_, changes, pages) => {
  expect(getChemin({ ...usuelle, ...changes }).join(' ')).toBe(pages);
});
