/*
 * Lets the answer to the request for alerts to acknowledge arrive after GlobalReinit, once with an
 * alert and once as an error, and expects AlerteState to hold no steps either time.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { GlobalReinit, LexivoState, LexivoProvider } from '@vek/comp';
import { API_CONFIG } from '@vek/services';
import { type Observable, of, Subject, switchMap, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ConfigState } from '../config';
import { AuthState } from '../security';
import { type Alerte } from './alerte.model';
import { AlerteService } from './alerte.service';
import { AlerteAcquittableRequest, AlerteState } from './alerte.state';
import { AlerteUtilService } from './alerte-util.service';

function setup() {
  // The return type is written out because of([]) alone would be inferred too narrowly for the
  // alerts that a test puts in.
  const getAlerteAcquittable = vi.fn((): Observable<Alerte[]> => of([]));
  TestBed.configureTestingModule({
    providers: [
      provideStore([LexivoState, ConfigState, AuthState, AlerteState]),
      { provide: AlerteService, useValue: { getAlerteAcquittable } },
      { provide: AlerteUtilService, useValue: { transformAlertes: async (alertes: Alerte[]) => alertes } },
      { provide: LexivoProvider, useValue: { _i18n: {} } },
      { provide: API_CONFIG, useValue: {} },
      provideHttpClient(),
    ],
  });
  return { store: TestBed.inject(Store), getAlerteAcquittable };
}

test.each([
  ['its texts', of([{ id: '1' } as Alerte])],
  ['its failure', throwError(() => new Error('401'))],
])("alerts to read that come after the session, with %s, are not the next one's", async (_, answer$) => {
  const { store, getAlerteAcquittable } = setup();
  // Holds the answer back until next() is called. A Subject does not replay, so the request has to
  // be dispatched, and thereby subscribed, before that.
  const answered$ = new Subject<void>();
  getAlerteAcquittable.mockReturnValue(answered$.pipe(switchMap(() => answer$)));
  store.dispatch(new AlerteAcquittableRequest());
  store.dispatch(new GlobalReinit());
  answered$.next();
  // In the state, the answer passes through several promises. A timer runs after those microtasks,
  // so the check below does not come too early.
  await new Promise((resolve) => setTimeout(resolve));
  expect(store.selectSnapshot(AlerteState.stepsAcquittement)).toBeUndefined();
});
