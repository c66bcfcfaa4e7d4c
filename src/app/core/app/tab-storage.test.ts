import { TestBed } from '@angular/core/testing';
import { provideStore, Store, withNgxsPlugin } from '@ngxs/store';
import { FluxChange, FluxState } from '../flux/flux.state';
import { AppSetDocumentAttendu, AppSetRedirectUrl } from './app.actions';
import { SessionEnded } from '../security/auth.actions';
import { AppState } from './app.state';
import { TabStorage } from './tab-storage';

/** The application as a reload of the tab starts it. */
function reload() {
  TestBed.resetTestingModule().configureTestingModule({
    providers: [provideStore([AppState, FluxState], withNgxsPlugin(TabStorage))],
  });
  return TestBed.inject(Store);
}

const order = { id: 'a', reponses: { source: 'PEE' }, sort: 'parti' as const };

beforeEach(() => sessionStorage.clear());
afterEach(() => vi.restoreAllMocks());

test('a reload goes on with what the tab keeps, and nothing else', () => {
  reload().dispatch([new FluxChange('rachat', order), new AppSetRedirectUrl('/profil')]);
  const store = reload();
  expect(store.selectSnapshot(FluxState.tous)).toEqual({ rachat: order });
  expect(store.selectSnapshot(AppState.redirectUrl)).toBe('/profil');
});

test('the end of a session leaves nothing of it in the tab', () => {
  const derniers = [new AppSetRedirectUrl('/profil', '12345678'), new AppSetDocumentAttendu('DIVORCE')];
  reload().dispatch([new FluxChange('rachat', order), ...derniers]);
  expect(reload().selectSnapshot(AppState.documentAttendu)).toBe('DIVORCE');
  reload().dispatch(new SessionEnded());
  expect({ ...sessionStorage }).toEqual({ FluxState: '{}' });
});

test('what can not be read is not there', () => {
  sessionStorage.setItem('FluxState', '{"rachat":');
  sessionStorage.setItem('AppState.redirectUrl', 'undefined');
  const store = reload();
  expect(store.selectSnapshot(FluxState.tous)).toEqual({});
  expect(store.selectSnapshot(AppState.redirectUrl)).toBeUndefined();
});

test('what a full storage refuses is kept with the next change', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const store = reload();
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  store.dispatch(new FluxChange('rachat', order));
  full.mockRestore();
  store.dispatch(new AppSetDocumentAttendu());
  expect(reload().selectSnapshot(FluxState.tous)).toEqual({ rachat: order });
});
