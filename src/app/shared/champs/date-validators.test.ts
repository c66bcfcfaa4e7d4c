import { FormControl } from '@angular/forms';
import { getAujourdhui } from '@app/core/utils/dates';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { dateValiditePiece, ValidateDateNaissance } from './date-validators';

const utc = (day: string) => new Date(`${day}T00:00:00Z`);

describe.each(['Europe/Paris', 'America/Martinique'])('in %s', (zone) => {
  beforeEach(() => vi.stubEnv('TZ', zone));
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });

  test.each([
    ['2024-06-15T21:30Z', '2019-06-15', '2019-06-14'],
    ['2024-02-28T23:30Z', '2019-03-01', '2019-02-28'],
  ])('at %s an identity document is valid from %s, no longer from %s', (now, accepted, refused) => {
    vi.useFakeTimers({ now: new Date(now) });
    expect(dateValiditePiece(new FormControl(utc(accepted)))).toBeNull();
    expect(dateValiditePiece(new FormControl(utc('2030-01-01')))).toBeNull();
    expect(dateValiditePiece(new FormControl(utc(refused)))).toEqual({ dateValidite: true });
    expect(dateValiditePiece(new FormControl(null))).toEqual({ dateValidite: true });
  });

  test.each(['2024-06-14T22:30Z', '2024-06-15T21:30Z'])('at %s one is born today at the latest', (now) => {
    vi.useFakeTimers({ now: new Date(now) });
    expect(ValidateDateNaissance(new FormControl(getAujourdhui()))).toBeNull();
    expect(ValidateDateNaissance(new FormControl(null))).toBeNull();
    expect(ValidateDateNaissance(new FormControl(utc('2024-06-16')))).toEqual({ dateNaissanceInFutur: true });
  });
});
