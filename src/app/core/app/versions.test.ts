import { expect, test } from 'vitest';
import { appToUpdate, compareVersion } from './versions';

test.each([
  ['1.10.0', '1.9.9', 1],
  ['1.9.9', '1.10.0', -1],
  ['2.0', '2.0.1', 0],
  ['2.0.1', '2.0', 0],
  ['1.x.3', '1.2.4', -1],
])('version %s against %s: %i', (a, b, order) => {
  expect(compareVersion(a, b)).toBe(order);
  expect(appToUpdate(a, b)).toBe(order === -1);
});
