import { expect, test } from 'vitest';
import { getSaisie, lireNumero } from './numero';

test.each([
  ['+33', '06 12 34 56 78', '+33612345678'],
  ['+33', '612345678', '+33612345678'],
  ['+33', '06 12 34 56', undefined],
  ['+33', '0012345678', undefined],
  ['+33', '+33612345678', undefined],
  ['+262', '0692 12 34 56', '+262692123456'],
  ['+32', '470 12 34 56', '+32470123456'],
  ['+39', '0312345678', '+390312345678'],
  ['+32', '47O123456', undefined],
])('%s and "%s" make %s', (indicatif, saisie, numero) => {
  expect(lireNumero(indicatif, saisie)).toBe(numero);
});

test.each([
  ['+33', '+33612345678', '06 12 34 56 78'],
  ['+32', '+32470123456', '470123456'],
  ['+33', undefined, ''],
])('the number held is offered as it is typed, and means the same: %s %s', (indicatif, numero, saisie) => {
  expect(getSaisie(indicatif, numero)).toBe(saisie);
  expect(lireNumero(indicatif, saisie)).toBe(numero);
});
