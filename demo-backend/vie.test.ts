import { afterEach, expect, test } from 'vitest';
import { setAvance } from './jours.ts';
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
