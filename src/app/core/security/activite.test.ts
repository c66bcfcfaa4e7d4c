import { expect, test } from 'vitest';
import { fermerSession, getTempsRestant, isSessionOuverte, noterActivite, ouvrirSession } from './activite';

test.each<[string, number, boolean]>([
  ['just now', 0, true],
  ['nine minutes ago', -540, true],
  ['ten minutes ago', -600, false],
  ['a moment ahead, since the clock was corrected', 0.005, true],
  ['an hour ahead', 3600, false],
])('a session that was last used %s', (_, secondes, isOuvert) => {
  ouvrirSession();
  localStorage.setItem(`activite.${sessionStorage.getItem('session')}`, String(Date.now() + secondes * 1000));
  expect(getTempsRestant() > 0).toBe(isOuvert);
});

test.each([false, true])('no sign brings back a session that has ended, with its time over: %s', (isTempsEcoule) => {
  ouvrirSession();
  const copie = sessionStorage.getItem('session')!;
  fermerSession(isTempsEcoule);
  noterActivite();
  expect([isSessionOuverte(), getTempsRestant()]).toEqual([false, 0]);
  expect({ ...sessionStorage }).toEqual({});
  expect(localStorage.getItem(`activite.${copie}`)).toBe(isTempsEcoule ? '0' : null);
});
