import { expect, test } from 'vitest';
import { format, type FormatType } from './format';

test.each<[unknown, FormatType, string | null, string | null]>([
  [1234.5, 'amount', '1\u202f234,50', '1,234.50'],
  [1.005, 'amount', '1,01', '1.01'],
  [2.675, 'amount', '2,68', '2.68'],
  [-2.675, 'amount', '-2,68', '-2.68'],
  [0.1 + 0.2 - 0.3, 'amount', '0,00', '0.00'],
  [-0.001, 'amount', '0,00', '0.00'],
  ['12.5', 'amount', '12,50', '12.50'],
  ['abc', 'amount', null, null],
  ['', 'amount', null, null],
  [null, 'amount', null, null],
  [NaN, 'amount', null, null],
  [25, 'percent', '25,00', '25.00'],
  [1234.5, 'gain', '+\u00a01\u202f234,50', '+\u00a01,234.50'],
  [-88.5, 'gain', '−\u00a088,50', '−\u00a088.50'],
  [-0.001, 'gain', '0,00', '0.00'],
  [62.274, 'taux', '62,27\u00a0%', '62.27%'],
  [60, 'taux_rond', '60\u00a0%', '60%'],
  [-3.1, 'taux_gain', '−\u00a03,10\u00a0%', '−\u00a03.10%'],
  [12, 'nb_parts', '12,0', '12.0'],
  [0.1234567, 'nb_parts', '0,123457', '0.123457'],
  [105.1, 'vl', '105,10', '105.10'],
  [105.1234567, 'vl', '105,123457', '105.123457'],
  ['+33612345678', 'telephone', '06\u00a012\u00a034\u00a056\u00a078', '+33\u00a06\u00a012\u00a034\u00a056\u00a078'],
  [undefined, 'telephone', null, null],
])('%s as %s reads %s in French and %s in English', (value, type, french, english) => {
  expect([format(value, type, 'fr-FR'), format(value, type, 'en-GB')]).toEqual([french, english]);
});

test.each([
  [undefined, '4 mars 2021', '4 March 2021'],
  ['fullDate', 'jeudi 4 mars 2021', 'Thursday, 4 March 2021'],
  ['shortTime', '23:30', '23:30'],
  ['limite', '4 mars 2021 à 23:30', '4 March 2021 at 23:30'],
  ['yyyy', '2021', '2021'],
  ['MM/yyyy', '03/2021', '03/2021'],
  ['MMM yyyy', 'mars 2021', 'Mar 2021'],
  ['yyyy-MM-ddT00:00:00Z', '2021-03-04T00:00:00+0000', '2021-03-04T00:00:00+0000'],
])('a date with the pattern %s reads %s in French and %s in English', (pattern, french, english) => {
  // Already 5 March on a clock in Paris.
  const read = (lng: string) => format('2021-03-04T23:30:00.000Z', 'date', lng, pattern);
  expect([read('fr-FR'), read('en-GB')]).toEqual([french, english]);
});

test('a deadline at midnight is a day', () => {
  expect(format('2021-06-01T00:00:00.000Z', 'date', 'fr-FR', 'limite')).toBe('1er juin 2021');
});

test.each([
  ['Invalid Date', '-'],
  [null, null],
  ['', null],
])('the date %j reads %s', (value, text) => {
  expect(format(value, 'date', 'fr-FR')).toBe(text);
});
