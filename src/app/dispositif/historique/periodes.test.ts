import { expect, test } from 'vitest';
import { getPeriodeInitiale, getPeriodesOffertes } from './periodes';

const today = new Date('2026-12-22');

test.each([
  [undefined, undefined],
  ['2026-09-23', undefined],
  ['2026-09-22', 3],
  ['2026-06-23', 3],
  ['2026-06-22', 6],
  ['2025-12-23', 6],
  ['2025-12-22', 12],
])('a history from %s opens on %s months', (premier, periode) => {
  expect(getPeriodeInitiale(premier, today)).toBe(periode);
});

test.each([
  [undefined, [3, 6, 12, 36, 60]],
  [5, [3, 6]],
  [8, [3, 6, 12]],
  [12, [3, 6, 12, 36]],
  [61, [3, 6, 12, 36, 60]],
])('a history of %s months offers %j', (age, periodes) => expect(getPeriodesOffertes(age)).toEqual(periodes));
