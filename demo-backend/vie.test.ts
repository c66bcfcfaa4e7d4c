import { afterEach, expect, test } from 'vitest';
import { jour, setAvance } from './jours.ts';
import { SAVERS } from './savers/index.ts';
import { passer } from './vie.testing.ts';

afterEach(() => setAvance(0));

test.each(Object.keys(SAVERS))('half a year passes for %s, and all that was asked for comes to its end', (login) => {
  const saver = structuredClone(SAVERS[login]);
  const { operations = [] } = saver;
  passer(saver, 183);
  const restantes = operations.filter(({ statut }) => !['CPTA', 'OK', 'ANNULE'].includes(statut));
  // Its papers never come.
  expect(restantes.filter(({ idOpeInd }) => idOpeInd !== 'J-RACH-JUSTIF')).toEqual([]);
  expect(saver.plans.flatMap(({ avoirs }) => avoirs).filter(({ nbParts }) => !(nbParts > 0))).toEqual([]);
});

test.each([
  [{ fiscalIndividu: { idPco: '1' } }, true],
  [{ etatCivil: {} }, false],
])('%j is checked: only birth data let held money go', (activite, isValide) => {
  const saver = structuredClone(SAVERS['71234568']);
  saver.demandes = [{ id: 'N', statut: 'INIT', activites: [activite], avant: {}, completeLe: jour() }];
  passer(saver, 7);
  expect(saver.demandes).toEqual([]);
  expect(saver.individu.flagOfacValide).toBe(isValide);
});
