import { expect, test } from 'vitest';
import { type Carte, getSuite } from './retour';

/** On the page of the means, then on that of the payment's fate. */
test.each<[Carte, string, [string, string]]>([
  ['aucune', 'by itself', ['page', 'page']],
  ['a_payer', 'by itself', ['page', 'a_verifier']],
  ['ouverte', 'by itself', ['page', 'a_verifier']],
  ['perdue', 'by itself', ['page', 'page']],
  ['aucune', 'back from the bank', ['operations', 'operations']],
  ['a_payer', 'back from the bank', ['operations', 'operations']],
  ['ouverte', 'back from the bank', ['sort', 'a_verifier']],
  ['perdue', 'back from the bank', ['a_verifier', 'a_verifier']],
])('a page opens, the card being %s, %s', (carte, comment, suites) => {
  const isRetour = comment === 'back from the bank';
  expect([getSuite(carte, isRetour, false), getSuite(carte, isRetour, true)]).toEqual(suites);
});
