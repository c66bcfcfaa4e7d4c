import { expect, test } from 'vitest';
import { lireNumero } from './lire-numero';
import { getSaisie } from './numero';

test.each([
  ['+33', '06 12 34 56 78', '+33612345678'],
  ['+33', '612345678', '+33612345678'],
  ['+33', '+33 (0)6.12-34/56 78', '+33612345678'],
  // Copied from where narrow blanks stand between the digits.
  ['+33', '06\u202f12\u202f34\u200956\u200978', '+33612345678'],
  // A range that may open one day.
  ['+33', '07 11 22 33 44', '+33711223344'],
  ['+262', '07 11 22 33 44', '+33711223344'],
  ['+33', '07 11 22 33 44 5', undefined],
  ['+33', '06 12 34 56', undefined],
  ['+33', '01 23 45 67 89', undefined],
  ['+33', '06 12 34 56 7O', undefined],
  ['+33', '', undefined],
  // From overseas, under the French prefix or its own.
  ['+33', '0692 12 34 56', '+33692123456'],
  ['+33', '+33 696 12 34 56', '+33696123456'],
  ['+262', '0692 12 34 56', '+262692123456'],
  // One of France, though the number held is from overseas.
  ['+262', '06 12 34 56 78', '+33612345678'],
  ['+596', '07 61 23 45 67', '+33761234567'],
  ['+262', '02 62 12 34 56', undefined],
  ['+687', '75 12 34', '+687751234'],
  // A leading 0 belongs to the number in Italy alone, where no mobile has one.
  ['+41', '079 123 45 67', '+41791234567'],
  ['+32', '0470 12 34 56', '+32470123456'],
  ['+39', '347 123 4567', '+393471234567'],
  ['+39', '0347 123 4567', undefined],
  ['+7', '8 912 345-67-89', '+79123456789'],
  ['+1876', '555 1234', '+18765551234'],
  ['+1876', '(876) 555-1234', '+18765551234'],
  ['+32', '0041 79 123 45 67', '+41791234567'],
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
