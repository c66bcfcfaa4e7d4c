import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideStates, provideStore, Store } from '@ngxs/store';
import { LexivoState, LexivoProvider } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { AppState } from '../app/app.state';
import { type Config } from '../config';
import { ConfigState } from '../config/config.state';
import { IndividuSuccess } from '../individu/individu.actions';
import { type Individu } from '../individu/individu.model';
import { IndividuState } from '../individu/individu.state';
import { AuthLoginSuccess, AuthorizationChangePassword } from './auth.actions';
import { type Authentication } from './auth.model';
import { AuthState } from './auth.state';
import { HandOffService } from './hand-off.service';
import { ToastService } from '@app/core/app/toast.service';

const CONFIG = {
  kivBaseUrl: 'https://kiv.example/',
  nerkUrl: 'https://nerk.example/portal?a=1',
  pelBqElsHost: 'pel.example',
  partnerHosts: ['partner.example'],
} as Config;
const CAMILLE: Authentication = {
  login: '12345678',
  token: 'a.b.c',
  isPwdSecure: false,
  permissions: ['individuOperation.valider'],
};

describe('AuthState', () => {
  const dire = vi.fn();
  const lexivo = { _i18n: { language: 'fr-FR' }, translateText: (key: string) => key };
  let store: Store;
  let http: HttpTestingController;
  const configure = (config: Config) =>
    store.reset({ ...store.snapshot(), ConfigState: { config, source: '', hasFailed: false } });

  beforeEach(() => {
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        provideStore([LexivoState, AppState]),
        provideStates([AuthState, ConfigState, IndividuState]),
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: API_CONFIG, useValue: { url: '', web: true } },
        { provide: LexivoProvider, useValue: lexivo },
        { provide: ToastService, useValue: { dire, oublierEchec: vi.fn() } },
      ],
    });
    store = TestBed.inject(Store);
    http = TestBed.inject(HttpTestingController);
    configure(CONFIG);
    store.dispatch([new AuthLoginSuccess(CAMILLE), new IndividuSuccess({ id: '1', login: '12345678' } as Individu)]);
  });
  afterEach(() => vi.useRealTimers());

  test('an accepted password is secure at once, whatever becomes of the reload', () => {
    const done = vi.fn();
    store
      .dispatch(new AuthorizationChangePassword({ oldPassword: '1', newPassword: '2', context: 'MON_PROFIL' }))
      .subscribe(done);
    http.expectOne('/api/changerMotDePasse').flush({});
    expect(done).toHaveBeenCalledOnce();
    expect(store.selectSnapshot(AuthState.authentication)?.isPwdSecure).toBe(true);
    http.expectOne('/api/individu');
  });

  describe('other sites', () => {
    const opened = { location: { href: '' }, opener: window as Window | null, close: vi.fn() };
    beforeEach(() => {
      opened.location.href = '';
      vi.spyOn(window, 'open').mockReturnValue(opened as unknown as Window);
    });

    test.each([
      [
        (handOff: HandOffService) => handOff.openKiv('/fonds?nom=a~b'),
        '/api/sso/token',
        { generatedToken: 'T+1' },
        'https://kiv.example/#sso?authToken=T%2B1&callbackUrl=L2ZvbmRzP25vbT1hfmI%3D&fromMobileApp=true&langue=fr-FR',
      ],
      [
        (handOff: HandOffService) => handOff.openPartner('https://partner.example/offre?x=1'),
        '/api/sso/rolfin/token',
        { token: 'T' },
        'https://partner.example/offre?x=1&codeLangue=fr&token=T',
      ],
      [
        (handOff: HandOffService) => handOff.openShareholderPortal('501'),
        '/api/sso/nerk/501/token',
        { data: 'T' },
        'https://nerk.example/portal?a=1&DATA=T',
      ],
      [
        (handOff: HandOffService) => handOff.openLinkedAccount('55'),
        '/api/sso/compteLie/55/token',
        { token: 'T' },
        'https://pel.example/#/sso?callbackUrl=L2Rhc2hib2FyZA%3D%3D&authToken=T',
      ],
    ])(
      'opens the window in the click, and gives it the address when the token is there',
      (open, url, token, address) => {
        open(TestBed.inject(HandOffService));
        expect(window.open).toHaveBeenCalledOnce();
        expect(opened.location.href).toBe('');
        http.expectOne(url).flush(token);
        expect(opened.location.href).toBe(address);
        expect(opened.opener).toBeNull();
      },
    );

    test.each([
      'https://elsewhere.example/offre',
      'https://partner.example@elsewhere.example/',
      'https://partner.example.elsewhere.example/',
      'http://partner.example/',
    ])('%s gets no token', (address) => {
      TestBed.inject(HandOffService).openPartner(address);
      http.expectNone('/api/sso/rolfin/token');
      expect(opened.location.href).toBe(address);
    });

    test('an insecure site of the configuration gets no token either', () => {
      configure({ ...CONFIG, nerkUrl: 'http://nerk.example/' });
      TestBed.inject(HandOffService).openShareholderPortal('501');
      http.expectOne('/api/sso/nerk/501/token').flush({ data: 'T' });
      expect(opened.location.href).toBe('');
    });

    test('a failure closes the window and is told', () => {
      TestBed.inject(HandOffService).openKiv('/dashboard');
      http.expectOne('/api/sso/token').flush({}, { status: 500, statusText: 'broken' });
      expect(opened.close).toHaveBeenCalledOnce();
      expect(dire).toHaveBeenCalledExactlyOnceWith({ message: 'ui.page.error.kiv', opts: { duration: 3000 } });
    });

    test('an advisor arrives with the session and the name of the saver, and at a partner only with the right to', () => {
      store.dispatch(new AuthLoginSuccess({ ...CAMILLE, agentCloneur: true, permissions: [] }));
      TestBed.inject(HandOffService).openPartner('https://partner.example/offre');
      http.expectNone('/api/sso/rolfin/token');
      expect(opened.location.href).toBe('https://partner.example/offre');
      TestBed.inject(HandOffService).openKiv('/');
      http.expectOne('/api/sso/token').flush({ generatedToken: 'unused' });
      expect(opened.location.href).toBe(
        'https://kiv.example/#sso?authToken=a.b.c&loginClone=12345678&callbackUrl=Lw%3D%3D',
      );
    });
  });
});
