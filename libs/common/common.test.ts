import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { deviceStorage } from './device-storage';
import { removeDuplicates } from './lists';
import { isCloneurLogin } from './text';

test.each([
  ['12345678', false],
  ['AB123456', false],
  ['G1234567', true],
  [' 123456ab ', true],
  ['12g34567', true],
])('the login "%s" is an advisor\'s: %s', (login, expected) => {
  expect(isCloneurLogin(login)).toBe(expected);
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
