import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { of, throwError } from 'rxjs';
import { ConfigRequest } from './config.actions';
import { type Config } from './config.model';
import { ConfigService } from './config.service';
import { ConfigState } from './config.state';

test('a failed configuration is told until one has come', () => {
  const getConfig = vi.fn();
  const api = { url: 'https://a.example' };
  TestBed.configureTestingModule({
    providers: [
      provideStore([ConfigState]),
      { provide: API_CONFIG, useValue: api },
      { provide: ConfigService, useValue: { getConfig } },
    ],
  });
  const store = TestBed.inject(Store);
  const hasFailed = () => store.selectSnapshot(ConfigState.hasFailed);
  const error = vi.fn();

  getConfig.mockReturnValue(throwError(() => new Error('Down')));
  store.dispatch(new ConfigRequest()).subscribe({ error });
  expect(error).toHaveBeenCalledOnce();
  expect(hasFailed()).toBe(true);

  getConfig.mockReturnValue(of({ tcc: 'kor' } as Config));
  store.dispatch([new ConfigRequest(), new ConfigRequest()]);
  expect(hasFailed()).toBe(false);
  expect(getConfig).toHaveBeenCalledTimes(2);

  getConfig.mockReturnValue(of({ tcc: 'pel' } as Config));
  store.dispatch(new ConfigRequest(true));
  getConfig.mockReturnValue(throwError(() => new Error('Down')));
  store.dispatch(new ConfigRequest(true)).subscribe({ error });
  expect(hasFailed(), 'the known one stays').toBe(false);
  expect(store.selectSnapshot(ConfigState.config)?.tcc).toBe('pel');
  getConfig.mockReturnValue(of({ tcc: 'kor' } as Config)).mockClear();

  // The configuration of one site is no use on another.
  api.url = 'https://b.example';
  store.dispatch(new ConfigRequest());
  expect(getConfig).toHaveBeenCalledOnce();
});
