import { expect, test } from 'vitest';
import { jour } from '../commun/jours.ts';
import { fondsOf, prixAu, prixDu } from './fonds.ts';

test.each([
  ['Fonds en euros', '109', true],
  ['Monétaire', '101', false],
])('the price of "%s" stays: %s %s', (libelle, id, isFixe) => {
  expect(fondsOf(id)).toMatchObject({ libelle, SRRI: 1 });
  expect(prixDu(id, jour(400)) === prixDu(id, jour())).toBe(isFixe);
});

test('money market funds never fall', () => {
  const prix = Array.from({ length: 60 }, (_, n) => prixDu('101', jour(n)));
  expect(prix).toEqual([...prix].sort((a, b) => a - b));
});

test.each([
  ['109', true],
  ['CCB1', true],
  ['101', false],
])('the price of %s was the same before the demo began: %s', (id, isFixe) => {
  expect(prixAu(id, jour(-400)) === prixAu(id, jour())).toBe(isFixe);
});
