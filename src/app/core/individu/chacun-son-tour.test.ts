import { defer, NEVER, of } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { chacunSonTour } from './chacun-son-tour';

/** As browsers have them: one holder at a time. */
let tour = Promise.resolve();
const request = (_nom: string, run: () => Promise<void>) => (tour = tour.then(run));

beforeEach(() => {
  tour = Promise.resolve();
  localStorage.clear();
  vi.useFakeTimers();
  vi.stubGlobal('navigator', { locks: { request } });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a change waits for an older one whose page is gone, but not for ever', async () => {
  const parti = vi.fn(() => NEVER);
  chacunSonTour('adresse', defer(parti), true).subscribe();
  await vi.advanceTimersByTimeAsync(0);
  expect(parti).toHaveBeenCalled();
  // A reload frees the lock, and nothing else.
  tour = Promise.resolve();
  await vi.advanceTimersByTimeAsync(5_000);
  const recu = vi.fn();
  chacunSonTour('adresse', of('nouvelle'), true).subscribe(recu);
  await vi.advanceTimersByTimeAsync(24_000);
  expect(recu).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(recu).toHaveBeenCalledWith('nouvelle');
  // That one was answered.
  chacunSonTour('adresse', of('suivante'), true).subscribe(recu);
  await vi.advanceTimersByTimeAsync(0);
  expect(recu).toHaveBeenLastCalledWith('suivante');
});

test('who gives up while it waits has sent nothing', async () => {
  chacunSonTour('iban', NEVER).subscribe();
  const envoi = vi.fn(() => of(undefined));
  const attente = chacunSonTour('iban', defer(envoi)).subscribe();
  await vi.advanceTimersByTimeAsync(0);
  attente.unsubscribe();
  tour = Promise.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect(envoi).not.toHaveBeenCalled();
});
