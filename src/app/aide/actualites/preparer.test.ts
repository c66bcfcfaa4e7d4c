/*
 * Checks the HTML string that `preparerActualite` returns: which links it rewrites, which it
 * leaves as they are, and that missing HTML gives an empty string.
 */
import { expect, test } from 'vitest';
import { preparerActualite } from './preparer';

test.each([
  ['https://www.exemple.fr/a', '<a href="https://www.exemple.fr/a">'],
  ['FS_SEIBEL:guide', '<a href="#/actualites" id="message-content-42FS_SEIBEL:guide">'],
  ['#/operations', '<a href="#/operations">'],
])('a link to %s', (href, expected) => {
  expect(preparerActualite(`<a href="${href}">x</a>`, '42')).toBe(`${expected}x</a>`);
});

test('an item that is all title has no text', () => {
  expect(preparerActualite(undefined, '42')).toBe('');
});
