import { afterEach, expect, test, vi } from 'vitest';
import { isFondRecyclage } from './familles';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each([
  ['Europe/Paris', '2027-06-30T00:30', true],
  ['Europe/Paris', '2027-06-30T23:30', true],
  ['Europe/Paris', '2027-07-01T00:30', false],
  ['America/Martinique', '2027-06-30T23:30', true],
  ['America/Martinique', '2027-06-14T23:30', false],
])('in %s on %s a fund is being recycled: %s', (zone, now, expected) => {
  vi.stubEnv('TZ', zone);
  vi.useFakeTimers({ now: new Date(now) });
  const window = { dateDebutTrtII: '2027-06-15T00:00:00.000Z', dateFinTrtII: '2027-06-30T00:00:00.000Z' };
  expect(isFondRecyclage({ ...window, modeTraitementII: 'GEL_OST' })).toBe(expected);
  expect(isFondRecyclage({ ...window, modeTraitementII: 'AUTRE' })).toBe(false);
});
