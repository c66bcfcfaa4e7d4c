import { expect, test } from 'vitest';
import { changerUnite, getEmpechement, getEuros, getResteARepartir, type Repartition } from './repartition';

const euros = (lignes: Record<string, number>): Repartition => ({ unite: 'euros', lignes });
const pourcents = (lignes: Record<string, number>): Repartition => ({ unite: 'pourcentage', lignes });

test('the remainder is exact', () => {
  expect(getResteARepartir(1000, euros({ a: 600.1, b: 250.2 }))).toBe(149.7);
  expect(getResteARepartir(0.3, euros({ a: 0.1, b: 0.2 }))).toBe(0);
  expect(getResteARepartir(1000, pourcents({ a: 33.33, b: 33.33, c: 33.34 }))).toBe(0);
});

test('percentages give euros that add up', () => {
  expect(getEuros(100.01, pourcents({ a: 33.33, b: 33.33, c: 33.34, d: 0 }))).toEqual({ a: 33.33, b: 33.33, c: 33.35 });
});

test('another unit keeps a finished split finished', () => {
  const split = euros({ a: 333.33, b: 333.33, c: 333.34 });
  const percent = changerUnite(1000, split);
  expect(getResteARepartir(1000, percent)).toBe(0);
  expect(getResteARepartir(1000, changerUnite(1000, percent))).toBe(0);
});

test.each([
  [euros({ a: 90 }), 'reste'],
  [euros({ a: 90, b: 11 }), 'trop'],
  [euros({ a: 99.5, b: 0.5 }), 'minimum'],
  [euros({ a: 99, b: 1 }), ''],
  [pourcents({ a: 100, b: 0 }), ''],
])('%j: %s', (repartition, empechement) => {
  const lignes = [
    { cle: 'a', libelle: 'A' },
    { cle: 'b', libelle: 'B', min: 1 },
  ];
  expect(getEmpechement(100, repartition, lignes)).toBe(empechement);
});
