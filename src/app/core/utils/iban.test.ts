import { expect, test } from 'vitest';
import { grouperIban, isIban, lireBic, lireIban } from './iban';

test.each([
  ['FR76 3000 6000 0112 3456 7890 189', true],
  ['fr1420041010050500013m02606', true],
  ['BE68539007547034', true],
  ['IBAN : FR76-3000-6000-0112-3456-7890-189', true],
  ['FR76 3000 6000 0112 3456 7890 180', false],
  ['FR76 3000 6000', false],
  ['', false],
])('%s is an account: %s', (iban, expected) => expect(isIban(iban)).toBe(expected));

test('groups of four', () => expect(grouperIban('BE68 539007547034')).toBe('BE68 5390 0754 7034'));

test.each([
  'FR76 3000 6000 0112 3456 7890 189 BIC : AGRIFRPP',
  'IBAN : FR7630006000011234567890189 BIC/SWIFT : AGRIFRPP867',
  'Titulaire : M. Paul Roy IBAN : FR76 3000 6000 0112 3456 7890 189 - CCP Paris',
  'AGRIFRPP FR76 3000 6000 0112 3456 7890 189',
  'FR76 3000 6000 0112 3456 7890 189 AGRIFRPP',
])('"%s" is read as the account in it', (texte) => expect(lireIban(texte)).toBe('FR7630006000011234567890189'));

test.each([
  ['BE68 5390 0754 7034 BIC : KREDBEBB', 'BE68539007547034'],
  ['IBAN: BE68539007547034 KREDBEBB', 'BE68539007547034'],
  ['KREDBEBB BE68 5390 0754 7034', 'BE68539007547034'],
  ['GB29 NWBK 6016 1331 9268 19 SWIFT: NWBKGB2L', 'GB29NWBK60161331926819'],
  ['MT84 MALT 0110 0001 2345 MTLC AST0 01S Code BIC MALTMTMT', 'MT84MALT011000012345MTLCAST001S'],
])('"%s" is read as %s, and is an account', (texte, iban) => {
  expect(lireIban(texte)).toBe(iban);
  expect(isIban(texte)).toBe(true);
});

test.each([
  'FR76 3000 6000 0112 3456 7890 1899',
  'FR76 3000 6000 0112 3456 7890 189 9',
  '3000 6000 0112 3456 7890 189',
])('nothing is cut from %s, which is none', (texte) => {
  expect(lireIban(texte)).toBe(texte.replaceAll(' ', ''));
  expect(isIban(texte)).toBe(false);
});

test.each([
  ['BIC : AGRIFRPP', 'AGRIFRPP'],
  ['Code BIC (SWIFT) : agrifrpp867', 'AGRIFRPP867'],
  ['AGRI FR PP 867', 'AGRIFRPP867'],
  // A bank in Gabon.
  ['BICIGALX', 'BICIGALX'],
])('the BIC in "%s" is %s', (texte, bic) => expect(lireBic(texte)).toBe(bic));
