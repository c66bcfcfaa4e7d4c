import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { deviceStorage } from './device-storage';
import { pwdPattern } from './forms';
import { removeDuplicates } from './lists';
import { isCloneurLogin, sortFilename } from './text';

test.each([
  ['12345678', false],
  ['AB123456', false],
  ['G1234567', true],
  [' 123456ab ', true],
  ['12g34567', true],
])('the login "%s" is an advisor\'s: %s', (login, expected) => {
  expect(isCloneurLogin(login)).toBe(expected);
});

test.each([
  ["Abcdef1'", true],
  ['Abcdef1(', false],
  ['Abcdef1é!', false],
  ['abcdefg1!', false],
  ['Ab1!567', false],
  [`Ab1!${'x'.repeat(28)}`, true],
  [`Ab1!${'x'.repeat(29)}`, false],
])('the password %s is accepted: %s', (password, expected) => {
  expect(new RegExp(pwdPattern).test(password)).toBe(expected);
});

test('file names: one that goes on comes after, others as text', () => {
  expect(['doc9.pdf', 'doc2.pdf', 'doc10.pdf', 'doc.pdf'].sort(sortFilename)[0]).toBe('doc.pdf');
  expect(sortFilename('doc10.pdf', 'doc9.pdf')).toBeLessThan(0);
});

test('the first record of each value stays', () => {
  const list = [
    { id: 1, n: 'a' },
    { id: 2, n: 'b' },
    { id: 1, n: 'c' },
  ];
  expect(removeDuplicates(list, 'id')).toEqual(list.slice(0, 2));
});

test('a phone keeps values in the store of its shell', async () => {
  const native = vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  await deviceStorage.set('login', '12345678');
  expect(await deviceStorage.get('login')).toBe('12345678');
  await deviceStorage.remove('login');
  expect(await deviceStorage.get('login')).toBeNull();
  native.mockRestore();
});
