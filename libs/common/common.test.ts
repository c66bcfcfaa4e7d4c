import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { deviceStorage } from './device-storage';
import { isJourOuvre } from './jours-ouvres';
import { removeDuplicates } from './lists';
import { isCloneurLogin, isInhabituel } from './text';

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
  ['12345678', false],
  ['0612345678', true],
  ['+33612345678', true],
  ['GDURAND', false],
  ['', false],
])('the login "%s" may be no login: %s', (login, expected) => {
  expect(isInhabituel(login)).toBe(expected);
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

test('banks and funds rest on public holidays, those around Easter too', () => {
  const fermes = (mois: string) =>
    Array.from({ length: 31 }, (_, i) => new Date(`${mois}-01T00:00:00Z`).getTime() + i * 86_400_000)
      .map((jour) => new Date(jour))
      .filter((jour) => jour.toISOString().startsWith(mois) && jour.getUTCDay() % 6 && !isJourOuvre(jour))
      .map((jour) => jour.getUTCDate());
  const attendus = {
    '2025-01': [1],
    '2025-07': [14],
    '2025-08': [15],
    '2025-12': [25, 26],
    '2026-04': [3, 6],
    '2026-05': [1, 8, 14, 25],
    '2026-12': [25],
    '2027-03': [26, 29],
    '2027-11': [1, 11],
    '2049-04': [16, 19],
  };
  expect(Object.keys(attendus).map(fermes)).toEqual(Object.values(attendus));
});
