import { FormControl } from '@angular/forms';
import { DateAdapter } from '@angular/material/core';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { LEXIVO_PROVIDER, LexivoSetLanguageAction, LexivoState } from '@vek/comp';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type CustomDateAdapter, provideDatePicker } from './date-adapter';
import { dateValiditePiece, ValidateDateNaissance } from './date-validators';

const utc = (day: string) => new Date(`${day}T00:00:00Z`);

describe.each(['Europe/Paris', 'America/Martinique'])('in %s', (zone) => {
  let adapter: CustomDateAdapter;

  beforeEach(() => {
    vi.stubEnv('TZ', zone);
    TestBed.configureTestingModule({
      providers: [provideStore([LexivoState]), provideDatePicker(), { provide: LEXIVO_PROVIDER, useValue: {} }],
    });
    adapter = TestBed.inject(DateAdapter) as CustomDateAdapter;
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });

  test('a picked day is shown and sent as that day', () => {
    const picked = adapter.createDate(2021, 2, 1);
    expect(picked).toEqual(utc('2021-03-01'));
    expect([adapter.getYear(picked), adapter.getMonth(picked), adapter.getDate(picked)]).toEqual([2021, 2, 1]);
    expect(adapter.format(picked, 'MMM yyyy')).toBe('mars 2021');
    expect(adapter.format(picked, 'dd/MM/yyyy')).toBe('01/03/2021');
    expect(adapter.getDayOfWeek(picked)).toBe(1);
  });

  test.each([
    ['2024-01-31', 1, '2024-02-29'],
    ['2021-03-31', -1, '2021-02-28'],
    ['2021-11-15', 14, '2023-01-15'],
  ])('%s moved by %i months is %s', (from, months, to) => {
    expect(adapter.addCalendarMonths(utc(from), months)).toEqual(utc(to));
  });

  test.each([
    ['04/03/1980', 'dd/MM/yyyy', '1980-03-04'],
    ['4.3.1980', 'dd/MM/yyyy', '1980-03-04'],
    ['03/2031', 'MM/yyyy', '2031-03-01'],
    ['31/02/2021', 'dd/MM/yyyy', null],
    ['12/1980', 'dd/MM/yyyy', null],
    ['hier', 'dd/MM/yyyy', null],
  ])('"%s" typed as %s is read as %s', (text, pattern, day) => {
    const read = adapter.parse(text, pattern)!;
    expect(adapter.isValid(read) ? read : null).toEqual(day && utc(day));
  });

  test('the calendar speaks the language of the saver and starts on Monday', () => {
    expect(adapter.getMonthNames('long')[2]).toBe('mars');
    expect(adapter.getFirstDayOfWeek()).toBe(1);
    TestBed.inject(Store).dispatch(new LexivoSetLanguageAction('en-GB'));
    expect(adapter.getMonthNames('long')[2]).toBe('March');
    expect(adapter.getDayOfWeekNames('long')[0]).toBe('Sunday');
  });

  test.each([
    ['2024-06-15T23:30', '2019-06-15', '2019-06-14'],
    ['2024-02-29T00:30', '2019-03-01', '2019-02-28'],
  ])('on %s an identity document is valid from %s, no longer from %s', (now, accepted, refused) => {
    vi.useFakeTimers({ now: new Date(now) });
    expect(dateValiditePiece(new FormControl(utc(accepted)))).toBeNull();
    expect(dateValiditePiece(new FormControl(utc('2030-01-01')))).toBeNull();
    expect(dateValiditePiece(new FormControl(utc(refused)))).toEqual({ dateValidite: true });
    expect(dateValiditePiece(new FormControl(null))).toEqual({ dateValidite: true });
  });

  test.each([0, 12, 23])('at %i:30 one is born today at the latest', (hours) => {
    vi.useFakeTimers({ now: new Date(2024, 5, 15, hours, 30) });
    expect(ValidateDateNaissance(new FormControl(adapter.today()))).toBeNull();
    expect(ValidateDateNaissance(new FormControl(null))).toBeNull();
    expect(ValidateDateNaissance(new FormControl(utc('2024-06-16')))).toEqual({ dateNaissanceInFutur: true });
  });
});
