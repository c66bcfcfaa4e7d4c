import { afterEach, expect, test, vi } from 'vitest';
import { isFondRecyclage } from './familles';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each([
  // The day is the one in Paris.
  ['Europe/Paris', '2027-06-14T22:30Z', true],
  ['Europe/Paris', '2027-06-30T21:30Z', true],
  ['Europe/Paris', '2027-06-30T22:30Z', false],
  ['America/Martinique', '2027-06-30T22:30Z', false],
  ['America/Martinique', '2027-06-14T21:30Z', false],
])('in %s at %s a fund is being recycled: %s', (zone, now, expected) => {
  vi.stubEnv('TZ', zone);
  vi.useFakeTimers({ now: new Date(now) });
  const window = { dateDebutTrtII: '2027-06-15T00:00:00.000Z', dateFinTrtII: '2027-06-30T00:00:00.000Z' };
  expect(isFondRecyclage({ ...window, modeTraitementII: 'GEL_OST' })).toBe(expected);
  expect(isFondRecyclage({ ...window, modeTraitementII: 'AUTRE' })).toBe(false);
});
