import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  addMonthsToDate,
  addWorkingDaysToDate,
  getAujourdhui,
  getJour,
  getMonthsBetweenDates,
  labelTradMoisAnnee,
} from './dates';

describe.each(['Europe/Paris', 'America/Martinique', 'Pacific/Noumea'])('in %s', (zone) => {
  beforeEach(() => vi.stubEnv('TZ', zone));
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });

  test.each([
    ['2021-03-03T22:59:59Z', '2021-03-03'],
    ['2021-03-03T23:00:00Z', '2021-03-04'],
    ['2021-07-13T22:00:00Z', '2021-07-14'],
  ])('at %s it is %s in Paris', (now, jour) => {
    vi.useFakeTimers({ now: new Date(now) });
    expect(getAujourdhui()).toEqual(new Date(jour));
  });

  test('a date of the back end keeps its day', () => {
    expect(getJour('2021-03-04T23:30:00.000Z')).toBe('2021-03-04');
    expect(getJour('2021-03-04T00:00:00.000Z')).toBe('2021-03-04');
  });

  test.each([
    // 1 March 2021 is a Monday.
    ['2021-03-05', 1, '2021-03-08'],
    ['2021-03-05', 5, '2021-03-12'],
    ['2021-03-01', 10, '2021-03-15'],
    ['2021-03-01', 14, '2021-03-19'],
    ['2021-03-04', 2, '2021-03-08'],
    ['2021-03-06', 0, '2021-03-08'],
    ['2021-03-06', 1, '2021-03-09'],
    ['2021-03-07', 1, '2021-03-09'],
    ['2021-03-07', 2, '2021-03-10'],
    // Clocks go forward on 28 March.
    ['2021-03-26', 1, '2021-03-29'],
  ])('%s plus %i working days is %s', (start, days, end) => {
    expect(addWorkingDaysToDate(start, days)).toEqual(new Date(end));
  });

  test.each([
    ['2021-03-04', 6, '2021-09-04'],
    ['2021-08-31', 6, '2022-02-28'],
    ['2021-12-31', 2, '2022-02-28'],
  ])('%s plus %i months is %s', (start, months, end) => {
    expect(addMonthsToDate(start, months)).toEqual(new Date(end));
  });

  test.each([
    ['2021-01-10', '2021-12-15', 11],
    ['2021-01-20', '2022-01-15', 11],
    ['2021-01-20', '2022-01-20', 12],
    ['2021-03-04', '2021-03-31', 0],
  ])('from %s to %s there are %i whole months', (from, to, months) => {
    expect(getMonthsBetweenDates(from, to)).toBe(months);
  });
});

test.each([
  [0, 0, 'ui.label.x_mois'],
  [0, 1, 'ui.label.x_un_mois'],
  [0, 18, 'ui.label.x_mois'],
  [1, 0, 'ui.label.x_an'],
  [2, 0, 'ui.label.x_ans'],
  [1, 1, 'ui.label.x_an_un_mois'],
  [3, 6, 'ui.label.x_ans_mois'],
])('%i years and %i months read as %s', (annee, mois, key) => {
  expect(labelTradMoisAnnee({ annee, mois })).toBe(key);
});
