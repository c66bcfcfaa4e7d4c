import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { deviceStorage } from './device-storage';
import { removeDuplicates } from './lists';
import { isCloneurLogin } from './text';
import { validateToken } from './token';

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

const token = (payload: string) => `head.${btoa(payload)}.signature`;
const inSeconds = (seconds: number) => JSON.stringify({ exp: Math.round(Date.now() / 1000) + seconds });

test.each([
  ['that lasts', token(inSeconds(60)), true],
  // "?>" and "~" are written with the two signs that a URL needs otherwise.
  [
    'of a URL',
    token(`{"n":"?>~?>~","exp":9999999999}`).replace(/\+/g, '-').replace(/\//g, '_').replace(/=/g, ''),
    true,
  ],
  ['that is over', token(inSeconds(-1)), false],
  ['without an end', token('{}'), false],
  ['that holds no record', token('text'), false],
  ['of two parts', token(inSeconds(60)).replace('.signature', ''), false],
  ['that is absent', undefined, false],
])('a token %s is valid: %s', (_name, value, expected) => {
  expect(validateToken(value)).toBe(expected);
});

test('a phone keeps values in the store of its shell', async () => {
  const native = vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  await deviceStorage.set('login', '12345678');
  expect(await deviceStorage.get('login')).toBe('12345678');
  await deviceStorage.remove('login');
  expect(await deviceStorage.get('login')).toBeNull();
  native.mockRestore();
});
