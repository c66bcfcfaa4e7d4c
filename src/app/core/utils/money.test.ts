import { expect, test } from 'vitest';
import {
  calculPartsWithPrecision,
  getArrondis,
  getArrondisInf,
  getRepartition,
  getReste,
  getSomme,
  repartirVentes,
} from './money';

test.each([
  // value, decimals, nearest, cut
  [1.005, 2, 1.01, 1],
  [2.675, 2, 2.68, 2.67],
  [0.29, 2, 0.29, 0.29],
  [4.35, 2, 4.35, 4.35],
  [9.95, 2, 9.95, 9.95],
  [0.1 + 0.7, 2, 0.8, 0.8],
  [1.1 * 3, 1, 3.3, 3.3],
  [-0.125, 2, -0.12, -0.13],
  [-0.001, 2, 0, -0.01],
  [1.23456, 4, 1.2346, 1.2345],
  [0.0000005, 6, 0.000001, 0],
  [123456789.005, 2, 123456789.01, 123456789],
  [1500, 0, 1500, 1500],
])('%f at %i decimals: %f to the nearest, %f cut', (value, decimals, nearest, cut) => {
  expect(getArrondis(value, decimals)).toBe(nearest);
  expect(getArrondisInf(value, decimals)).toBe(cut);
});

test('sums and what is left compare to the cent', () => {
  expect(getSomme([0.1, 0.2, null, undefined])).toBe(0.3);
  expect(getSomme(Array(1000).fill(0.01))).toBe(10);
  expect(getSomme([3.3745, 3.3745], 4)).toBe(6.749);
  expect(getReste(100, [33.33, 33.33, 33.34])).toBe(0);
  expect(getReste(0.3, [0.1, 0.1])).toBe(0.1);
  expect(getReste(50, [50.01])).toBe(-0.01);
});

test.each([
  [100, [1, 1, 1], [33.33, 33.33, 33.34]],
  [100, [2, 1], [66.67, 33.33]],
  [100, [1, 1, 1, 0], [33.33, 33.33, 33.34, 0]],
  [0.05, [1, 1, 1, 1, 1, 1, 1, 1, 1, 1], [0.01, 0.01, 0.01, 0.01, 0.01, 0, 0, 0, 0, 0]],
  [100, [0, 0], [0, 0]],
])('%f shared out by %j', (total, poids, parts) => {
  expect(getRepartition(total, poids)).toEqual(parts);
});

test('a split always adds up, and takes nothing back from a line', () => {
  // A fixed sequence of chances: a failure can be seen again.
  let seed = 1;
  const upTo = (max: number) => (seed = (seed * 48271) % 2147483647) % (max + 1);
  for (let run = 0; run < 5000; run++) {
    const decimals = 2 + upTo(4);
    const units = upTo(10 ** (decimals + 1 + upTo(5)));
    const total = Number(`${units}e-${decimals}`);
    const poids = [upTo(100) + 1, ...Array.from({ length: upTo(12) }, () => upTo(3) * upTo(1e6))];
    const reste = (['dernier', 'plus_grande', 'chacun'] as const)[upTo(2)];
    const parts = getRepartition(total, poids, { decimals, reste });
    // Counted in whole units, without the functions under test.
    const counted = parts.map((part) => Math.round(part * 10 ** decimals));
    expect(counted.reduce((a, b) => a + b)).toBe(units);
    expect(parts).toEqual(counted.map((count) => Number(`${count}e-${decimals}`)));
    expect(Math.min(...parts)).toBeGreaterThanOrEqual(0);
  }
});

test.each([
  // amount, parts held, amount held, precision, parts, cut
  [100, 12.3456, 1000, 4, 1.2346, 1.2345],
  [100, 12.5, 1000, undefined, 1.25, 1.25],
  [100, 12.34, 1000, 0, 1.234, 1.234],
  [100, 12.3456, 1000, 2, 1.23, 1.23],
  [1000, 12.3456, 1000, 4, 12.3456, 12.3456],
  [1200, 12.3456, 1000, 4, 12.3456, 12.3456],
  [1000, 12.345612, 1000, 4, 12.345612, 12.345612],
  [999.999, 12.345678, 1000, 4, 12.345678, 12.3456],
  [100, 12.3456, 0, 4, 0, 0],
  [0, 0, 0, 4, 0, 0],
])(
  '%f € of %f parts worth %f €, at precision %s: %f, cut %f',
  (montant, nbParts, mtTotal, precisionParts, ...parts) => {
    const held = [montant, nbParts, mtTotal, { precisionParts }] as const;
    expect([calculPartsWithPrecision(...held), calculPartsWithPrecision(...held, getArrondisInf)]).toEqual(parts);
  },
);

test.each([
  [10, [7.5, 2.5]],
  [2, [1.5, 0.5]],
  [1, [0, 1]],
])('in a piloted plan, what whole parts leave of %d € is taken where they are small', (montant, expected) => {
  expect(repartirVentes(montant, [1.5, 0.01], [1500, 500])).toEqual(expected);
});

test('a piloted plan sells a whole part where the others hold too little, and nothing less than nothing of these', () => {
  expect(repartirVentes(0.03, [1.5257, 0.0001], [1000, 0.02])).toEqual([1.53, 0]);
});
