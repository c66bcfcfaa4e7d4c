/*
 * Checks that different spellings of a number give one link, and that the text follows the
 * language and the prefix.
 */
import { expect, test } from 'vitest';
import { getTelephone } from './telephone';

test.each([
  ['0199001000', 'fr-FR', 'tel:+33199001000', '01 99 00 10 00'],
  ['+33 (1) 99.00.10.00', 'en-GB', 'tel:+33199001000', '+33 1 99 00 10 00'],
  ['0033199001000', 'fr-FR', 'tel:+33199001000', '01 99 00 10 00'],
  ['+32 2 555 12 12', 'fr-FR', 'tel:+3225551212', '+32 2 555 12 12'],
  ['+262692123456', 'fr-FR', 'tel:+262692123456', '+262 6 92 12 34 56'],
  ['3949', 'fr-FR', 'tel:3949', '3949'],
])('%s in %s', (numero, lng, lien, texte) => {
  const telephone = getTelephone(numero, lng);
  // The pairs are joined by no-break spaces, which become plain ones to match the table.
  expect([telephone.lien, telephone.texte.replaceAll('\u00a0', ' ')]).toEqual([lien, texte]);
});
