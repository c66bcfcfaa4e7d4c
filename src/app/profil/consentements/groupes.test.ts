import { type Consentement } from '@app/core/individu';
import { expect, test } from 'vitest';
import { ENQUETES, getGroupes, statutListeConsentement } from './groupes';

const consentement = (nomProduit: string, gamme: Consentement['gamme'], statut?: boolean): Consentement => ({
  codeProduit: nomProduit,
  nomProduit,
  gamme,
  statut,
});

test.each([
  [[], false],
  [[undefined], false],
  [[true, undefined], true],
  [[true, false], false],
])('a group of %j is on: %s', (statuts, statut) => {
  expect(statutListeConsentement(statuts.map((s) => consentement('A', 'CONSENTEMENT', s)))).toBe(statut);
});

test('a legitimate interest counts as accepted until it is refused, anything else only once it was accepted', () => {
  const groupes = getGroupes([
    consentement('NEWS', 'INTERET_LEGITIME'),
    consentement('CONSEILS', 'INTERET_LEGITIME', false),
    consentement(ENQUETES, 'INTERET_LEGITIME', false),
    consentement('PARTENAIRE', 'CONSENTEMENT'),
    consentement('RETRAITE', 'Individu', true),
    consentement('LOI', 'REGLEMENTAIRE', true),
  ]);
  expect(
    groupes.map(({ gamme, statut, isPartiel, consents }) => [
      gamme,
      isPartiel ? 'partiel' : statut,
      consents.map((c) => c.nomProduit),
    ]),
  ).toEqual([
    ['infos_utiles', 'partiel', ['NEWS', 'CONSEILS']],
    ['enquete_satisfaction', false, [ENQUETES]],
    ['services_complementaires', false, ['PARTENAIRE']],
  ]);
});
