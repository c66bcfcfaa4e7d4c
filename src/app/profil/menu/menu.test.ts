import { EDITIONS } from '@app/core/config';
import { type Individu } from '@app/core/individu';
import { expect, test } from 'vitest';
import { getMenu } from './menu';

const menu = (individu: object, changes: object = {}) =>
  getMenu({
    individu: { individuProfilDto: {}, ...individu } as Individu,
    demandes: {},
    edition: EDITIONS.kor,
    isOfacActif: true,
    hasDocumentsPer: false,
    isMesure: false,
    ...changes,
  }).flatMap(({ liens }) => liens);

const demande = (state?: number) => ({ state, element: { id: '1' } });

test.each([
  ['nothing waits', {}, {}, []],
  ['birth data that the law asks for', { estSoumisOfac: true }, {}, ['etat-civil attention']],
  ['asked for, but not by this account keeper', { estSoumisOfac: true }, { isOfacActif: false }, []],
  ['birth data that are checked', { estSoumisOfac: true }, { demandes: { fiscalIndividu: demande(2) } }, []],
  ['a name without papers', {}, { demandes: { etatCivil: demande(1) } }, ['etat-civil attention']],
  ['an account that is checked', {}, { demandes: { ibanVirement: demande(2) } }, []],
  ['papers refused', {}, { demandes: { ibanPrelevement: demande(3) } }, ['coordonnees-bancaires attention']],
  ['a retirement date', {}, { demandes: { dateRetraite: demande(2) } }, ['entreprises en_cours']],
  ['a retirement date without papers', {}, { demandes: { dateRetraite: demande(1) } }, ['entreprises attention']],
  [
    'an address without its code',
    { individuProfilDto: { email: 'a@b.fr', statutEmail: 'A_INTEG' } },
    {},
    ['coordonnees attention'],
  ],
])('%s', (_, individu, changes, badges) => {
  const trouves = menu(individu, changes).filter(({ badge }) => badge);
  expect(trouves.map(({ route, badge }) => `${route.slice(8)} ${badge}`)).toEqual(badges);
});

test('each saver finds the pages that are open to this one', () => {
  const routes = (...args: Parameters<typeof menu>) => menu(...args).map(({ route }) => route);
  expect(routes({})).toContain('/profil/epargnant');
  const rentier = routes({ estIndividuRentier: true });
  expect(rentier).not.toContain('/profil/epargnant');
  expect(rentier).toContain('/profil/donnees-fiscales');
  const documents = (individu: object) => routes(individu, { hasDocumentsPer: true });
  expect(documents({ estIndividuPER: true })).toContain('/profil/documents-per');
  expect(documents({ estIndividuPER: false })).not.toContain('/profil/documents-per');
  expect(routes({}, { edition: EDITIONS.wex })).not.toContain('/profil/donnees-collectees');
  expect(routes({})).not.toContain('/profil/cookies');
  expect(routes({}, { isMesure: true })).toContain('/profil/cookies');
  expect(routes({ loginVisionAgregee: 'x' })).toContain('/profil/vision-agregee');
});
