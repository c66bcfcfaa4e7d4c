/*
 * Runs ActualitesState in a real store with a stubbed news service and checks which read dates are
 * sent and what stays marked as new. The setup loads three items, the oldest of which carries the
 * saver's last read date; the tests then open items in different orders. The news stub answers
 * synchronously, so the state can be checked right after a dispatch.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { IndividuService } from '../individu/individu.service';
import { IndividuState } from '../individu';
import { AuthState } from '../security';
import { type Actualite, ActualitesService } from './actualites.service';
import { ActualiteLue, ActualitesRequest, ActualitesState } from './actualites.state';

const actualite = (id: string, date: string): Actualite => ({ id, date, titre: id, type: 'groupe_news' });
/**
 * The date that is sent is compared with this text, so its 123 ms have to survive
 * transformDateToIso.
 */
const RECENTE = actualite('recente', '2026-12-10T10:15:00.123Z');
const ANCIENNE = actualite('ancienne', '2026-12-01T10:00:00.000Z');
const LUE = actualite('lue', '2026-11-01T10:00:00.000Z');

function setup(majDateDerNewsLue = vi.fn((_date: string) => of({}))) {
  const service = { getActualites: () => of([RECENTE, ANCIENNE, LUE]), majDateDerNewsLue };
  TestBed.configureTestingModule({
    providers: [
      provideStore([AuthState, IndividuState, ActualitesState]),
      provideHttpClient(),
      { provide: API_CONFIG, useValue: {} },
      { provide: LexivoProvider, useValue: {} },
      { provide: ActualitesService, useValue: service },
      { provide: IndividuService, useValue: { getIndividu: () => of({ dtDerNewsLue: LUE.date }) } },
    ],
  });
  const store = TestBed.inject(Store);
  // Has to come before the request, which reads this date when the news arrives. With it
  // lueJusquau is 1 November and LUE counts as read; without it the limit would be 0 and LUE would
  // be unread too.
  store.reset({ ...store.snapshot(), IndividuState: { individu: { dtDerNewsLue: LUE.date } } });
  store.dispatch(new ActualitesRequest());
  const lues = () => majDateDerNewsLue.mock.calls.map(([date]) => date);
  return { store, lues, read: (...all: Actualite[]) => all.forEach((a) => store.dispatch(new ActualiteLue(a))) };
}

test('the newest one, once read, ends the mark; an older one never takes the date back', () => {
  const { store, lues, read } = setup();
  expect(store.selectSnapshot(ActualitesState.nonLues)).toEqual(['recente', 'ancienne']);
  read(RECENTE);
  // 'ancienne' is still in nonLues here, but its 1 December lies before the new lueJusquau of 10
  // December, so it raises no mark.
  expect(store.selectSnapshot(ActualitesState.hasNouvelles)).toBe(false);
  read(ANCIENNE, RECENTE, LUE);
  expect(lues()).toEqual([RECENTE.date]);
  expect(store.selectSnapshot(ActualitesState.nonLues)).toEqual([]);
});

test('an older one leaves the mark for the newest', () => {
  const { store, lues, read } = setup();
  read(ANCIENNE);
  expect(store.selectSnapshot(ActualitesState.hasNouvelles)).toBe(true);
  read(RECENTE);
  expect(lues()).toEqual([ANCIENNE.date, RECENTE.date]);
});

test('what could not be recorded is tried again', () => {
  const { lues, read } = setup(vi.fn(() => throwError(() => new Error('network'))));
  // The first failure puts lueJusquau back to 1 November before the second read; otherwise that
  // one would stop at lue <= lueJusquau and send nothing.
  read(RECENTE, RECENTE);
  expect(lues()).toHaveLength(2);
});

test('what an advisor opens stays new for the saver', () => {
  const { store, lues, read } = setup();
  // Spreading the snapshot keeps the loaded news; just the AuthState slice is replaced.
  store.reset({ ...store.snapshot(), AuthState: { authentication: { agentCloneur: true } } });
  read(RECENTE);
  expect(lues()).toEqual([]);
});
