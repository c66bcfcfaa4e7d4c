import { expect, test } from 'vitest';
import { getSort } from './paiement-carte.service';

test.each([
  ['VALIDE', 'paye'],
  ['TRT', 'paye'],
  ['ANNULE', 'abandonne'],
  ['FIN_SAISIE', 'inconnu'],
  ['EN_COURS', 'inconnu'],
  [undefined, 'inconnu'],
])('a card payment whose record says %s: %s', (statut, sort) => {
  expect(getSort(statut)).toBe(sort);
});
