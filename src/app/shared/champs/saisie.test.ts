import { expect, test } from 'vitest';
import { ecrireNombre, lireNombre } from './saisie';

test.each([
  ['fr-FR', '1 234,56', 1234.56],
  ['fr-FR', '1\u202f000.456', 1000.45],
  ['fr-FR', '1500.5', 1500.5],
  ['fr-FR', '1.234,56', 1234.56],
  ['fr-FR', '1.234', 1234],
  ['fr-FR', '12.345.678', 12345678],
  ['fr-FR', '0.123', 0.12],
  ['fr-FR', '1,234', 1.23],
  ['fr-FR', '0,29', 0.29],
  ['fr-FR', ',5', 0.5],
  ['fr-FR', '12,', 12],
  ['fr-FR', '100 €', 100],
  ['fr-FR', '1 000 euros', 1000],
  ['fr-FR', '€ 1 500,50 ', 1500.5],
  ['fr-FR', "12'345'678", 12345678],
  ['fr-FR', '150€50', undefined],
  ['fr-FR', '150 euros 50', undefined],
  ['fr-FR', '\u2068١٬٢٣٤٫٥٠\u2069', 1234.5],
  ['fr-FR', '1 50,00', 150],
  ['fr-FR', '1 5000,00', 15000],
  ['fr-FR', '150 50', undefined],
  ['fr-FR', "150'50", undefined],
  ['fr-FR', '1 500 5', undefined],
  ['fr-FR', '1 5000', undefined],
  ['fr-FR', '1,500 000', undefined],
  ['fr-FR', '12, 50', undefined],
  ['fr-FR', '50 %', undefined],
  ['fr-FR', '', undefined],
  ['fr-FR', '-5', undefined],
  ['fr-FR', '1e3', undefined],
  ['fr-FR', '1,2,3', undefined],
  ['en-GB', '1,234.00', 1234],
  ['en-GB', '1,234', 1234],
  ['en-GB', '1,500.50', 1500.5],
  ['en-GB', '1,234,567.8', 1234567.8],
  ['en-GB', '12,50', 12.5],
  ['en-GB', '€1,250', 1250],
  ['en-GB', '12.', 12],
  ['en-GB', '1,2345', undefined],
  ['en-GB', '1,50.00', 150],
  ['en-GB', '1,5000.00', 15000],
  ['en-GB', ',234.56', 234.56],
  ['en-GB', ',.56', undefined],
  ['en-GB', '1,2,34', undefined],
  ['de-DE', '1.234', 1234],
  ['de-DE', '.234,56', 234.56],
])('%s "%s" reads %s', (lng, texte, expected) => expect(lireNombre(texte, lng)).toBe(expected));

test('a price has more decimals, days have one, and a part of a hundred has no thousands', () => {
  expect(lireNombre('87.921', 'fr-FR', 4)).toBe(87.921);
  expect(lireNombre('12 5', 'fr-FR', 1)).toBeUndefined();
  for (const lng of ['fr-FR', 'en-GB']) {
    for (const texte of ['33.333', '33,333 %']) expect(lireNombre(texte, lng, 2, true)).toBe(33.33);
  }
});

test('what a field writes, it reads', () => {
  for (const lng of ['fr-FR', 'en-GB', 'de-DE', 'de-CH', 'it-IT', 'pl-PL']) {
    for (const nombre of [0, 0.07, 1, 12.3, 999.99, 1000, 1234.5, 12345.67, 1234567.89]) {
      expect(lireNombre(ecrireNombre(nombre, lng), lng)).toBe(nombre);
      expect(lireNombre(ecrireNombre(nombre + 0.123456, lng, 6), lng, 6)).toBeCloseTo(nombre + 0.123456, 6);
    }
  }
});
