import { expect, test } from 'vitest';
import { grouperIban, isIban } from './iban';

test.each([
  ['FR76 3000 6000 0112 3456 7890 189', true],
  ['fr1420041010050500013m02606', true],
  ['BE68539007547034', true],
  ['IBAN : FR76-3000-6000-0112-3456-7890-189', true],
  ['FR76 3000 6000 0112 3456 7890 180', false],
  ['FR76 3000 6000', false],
  ['', false],
])('%s is an account: %s', (iban, expected) => expect(isIban(iban)).toBe(expected));

test('groups of four', () => expect(grouperIban('BE68 539007547034')).toBe('BE68 5390 0754 7034'));
