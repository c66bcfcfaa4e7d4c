import { expect, test } from 'vitest';
import { fondsOf, prixDu } from './fonds.ts';
import { jour } from './jours.ts';

test.each([
  ['Fonds en euros', '109', true],
  ['Monétaire', '101', false],
])('the price of "%s" stays: %s %s', (libelle, id, isFixe) => {
  expect(fondsOf(id)).toMatchObject({ libelle, SRRI: 1 });
  expect(prixDu(id, jour(400)) === prixDu(id, jour())).toBe(isFixe);
});
