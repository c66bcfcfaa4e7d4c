import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { LEXIVO_PROVIDER, LexivoState } from '@vek/comp';
import { API_CONFIG } from '@vek/services';
import { of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ConfigState } from '../config';
import { AlerteRequest, LibererAlertes, RetenirAlertes } from './alerte.actions';
import { type Alerte } from './alerte.model';
import { AlerteService } from './alerte.service';
import { AlerteState } from './alerte.state';
import { AlerteUtilService } from './alerte-util.service';

test('alerts are asked for once all that holds them back has ended', () => {
  const getAlerte = vi.fn(() => of([{ title: 'A' } as Alerte]));
  TestBed.configureTestingModule({
    providers: [
      provideStore([LexivoState, ConfigState, AlerteState]),
      { provide: AlerteService, useValue: { getAlerte } },
      { provide: AlerteUtilService, useValue: {} },
      { provide: LEXIVO_PROVIDER, useValue: {} },
      { provide: API_CONFIG, useValue: {} },
      provideHttpClient(),
    ],
  });
  const store = TestBed.inject(Store);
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
