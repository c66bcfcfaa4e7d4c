import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { GlobalReinit, LexivoState, LexivoProvider } from '@vek/comp';
import { API_CONFIG } from '@vek/services';
import { type Observable, of, Subject, switchMap, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ConfigState } from '../config';
import { AuthState } from '../security';
import {
  AlerteAcquittableRequest,
  AlertePopinVue,
  AlerteRequest,
  LibererAlertes,
  RetenirAlertes,
} from './alerte.actions';
import { type Alerte, Categorie } from './alerte.model';
import { AlerteService } from './alerte.service';
import { AlerteState } from './alerte.state';
import { AlerteUtilService } from './alerte-util.service';

function setup() {
  const getAlerte = vi.fn(() => of([{ title: 'A' } as Alerte]));
  const eteindreAlerte = vi.fn((_ids: string[]) => of({}));
  const getAlerteAcquittable = vi.fn((): Observable<Alerte[]> => of([]));
  TestBed.configureTestingModule({
    providers: [
      provideStore([LexivoState, ConfigState, AuthState, AlerteState]),
      { provide: AlerteService, useValue: { getAlerte, getAlerteAcquittable, eteindreAlerte } },
      { provide: AlerteUtilService, useValue: { transformAlertes: async (alertes: Alerte[]) => alertes } },
      { provide: LexivoProvider, useValue: { _i18n: {} } },
      { provide: API_CONFIG, useValue: {} },
      provideHttpClient(),
    ],
  });
  return { store: TestBed.inject(Store), getAlerte, getAlerteAcquittable, eteindreAlerte };
}

test('alerts are asked for once all that holds them back has ended', () => {
  const { store, getAlerte } = setup();
  const told = vi.fn();
  store.dispatch([new RetenirAlertes('upload'), new RetenirAlertes('upload')]);
  store.dispatch(new AlerteRequest([])).subscribe(told);
  store.dispatch([new LibererAlertes('autre'), new LibererAlertes('upload')]);
  expect(getAlerte).not.toHaveBeenCalled();
  store.dispatch(new LibererAlertes('upload'));
  expect(getAlerte).toHaveBeenCalledOnce();
  expect(told).toHaveBeenCalledOnce();
  expect(store.selectSnapshot(AlerteState.all)).toHaveLength(1);
});

test('alerts that were held back are not asked for after the session', () => {
  const { store, getAlerte } = setup();
  store.dispatch(new RetenirAlertes('upload'));
  store.dispatch(new AlerteRequest([]));
  store.dispatch(new GlobalReinit());
  expect(getAlerte).not.toHaveBeenCalled();
});

test.each([
  ['a saver has seen on the home screen', Categorie.DASHBOARD_POPIN, false, 1],
  ['a saver has seen in a flow', Categorie.RACHAT_ACCUEIL_POPIN, false, 0],
  ['an advisor has seen', Categorie.DASHBOARD_POPIN, true, 0],
])('what %s', (_, categorie, agentCloneur, times) => {
  const { store, eteindreAlerte } = setup();
  store.reset({ ...store.snapshot(), AuthState: { authentication: { agentCloneur } } });
  store.dispatch(new AlertePopinVue({ id: '1', categorie } as Alerte));
  expect(eteindreAlerte).toHaveBeenCalledTimes(times);
});

test.each([
  ['its texts', of([{ id: '1' } as Alerte])],
  ['its failure', throwError(() => new Error('401'))],
])("alerts to read that come after the session, with %s, are not the next one's", async (_, answer$) => {
  const { store, getAlerteAcquittable } = setup();
  const answered$ = new Subject<void>();
  getAlerteAcquittable.mockReturnValue(answered$.pipe(switchMap(() => answer$)));
  store.dispatch(new AlerteAcquittableRequest());
  store.dispatch(new GlobalReinit());
  answered$.next();
  await new Promise((resolve) => setTimeout(resolve));
  expect(store.selectSnapshot(AlerteState.stepsAcquittement)).toBeUndefined();
});
