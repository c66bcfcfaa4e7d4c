/*
 * Checks the bounds of the savings classes: a limit itself belongs to the lower class, and NaN
 * counts as nothing.
 */
import { expect, test } from 'vitest';
import { getIndividuCategory } from './tagging';

test.each([
  [0, 1],
  [2000, 2],
  [2000.01, 3],
  [150_000, 6],
  [150_000.01, 7],
  [NaN, 1],
])('savings of %d are of class %i', (total, category) => {
  expect(getIndividuCategory(total)).toBe(category);
});
