/*
 * Checks how typed amounts are read: with comma or point, extra decimals cut off, anything else
 * undefined.
 */
import { expect, test } from 'vitest';
import { lireNombre } from './saisie';

test.each([
  ['1 234,56', 1234.56],
  ['1\u202f000.456', 1000.45],
  ['0,29', 0.29],
  [',5', 0.5],
  ['12,', 12],
  ['', undefined],
  ['-5', undefined],
  ['1e3', undefined],
  ['1,2,3', undefined],
])('"%s" reads %s', (texte, expected) => expect(lireNombre(texte)).toBe(expected));
