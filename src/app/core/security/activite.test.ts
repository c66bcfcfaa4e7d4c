import { expect, test } from 'vitest';
import { getTempsRestant } from './activite';

test.each<[string, number | undefined, boolean]>([
  ['just now', 0, true],
  ['nine minutes ago', -540, true],
  ['ten minutes ago', -600, false],
  ['a moment ahead, since the clock was corrected', 0.005, true],
  ['an hour ahead', 3600, false],
  ['never', undefined, false],
])('a tab that was last used %s', (_, secondes, isOuvert) => {
  if (secondes !== undefined) sessionStorage.setItem('activite', String(Date.now() + secondes * 1000));
  expect(getTempsRestant() > 0).toBe(isOuvert);
});
