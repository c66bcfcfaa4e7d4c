import { expect, test } from 'vitest';
import { getFinCommune } from './notes-performances.component';

const LUNDI = '2026-12-21';
const MARDI = '2026-12-22';
test.each([
  [[LUNDI, MARDI, MARDI], MARDI],
  [[undefined, undefined, LUNDI], undefined],
  [[], undefined],
])('of performances that end on %j, %s is told once', (jours, attendu) => {
  expect(getFinCommune(jours.map((dtFin) => ({ codeDonnee: '', valeur: 1, dtFin })))).toBe(attendu);
});
