import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '@env';
import { provideStore, Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { AppSetRedirectUrl } from '../app/app.actions';
import { AppState } from '../app/app.state';
import { NavigationService } from '../app/navigation.service';
import { TagService } from '../atinternet';
import { IdentityService } from '../biometrie';
import { ConfigState } from '../config';
import { fermerSession } from './activite';
import { AuthLoginSuccess } from './auth.actions';
import { type Authentication } from './auth.model';
import { AuthState } from './auth.state';
import { getMarque } from './marque';
import { SessionService } from './session.service';
import { ToastService } from '@app/core/app/toast.service';

const CAMILLE: Authentication = { login: '12345678', token: 'a.b.c', isPwdSecure: true };
const NOE: Authentication = { login: '87654321', token: 'd.e.f', isPwdSecure: true };

describe('SessionService', () => {
  const restart = vi.fn();
  let store: Store;
  let http: HttpTestingController;
  let sessions: SessionService;
  const token = () => store.selectSnapshot(AuthState.token);
  const waiting = () => [store.selectSnapshot(AppState.redirectUrl), store.selectSnapshot(AppState.redirectMarque)];

  beforeEach(() => {
    restart.mockClear();
    vi.useFakeTimers();
    TestBed.configureTestingModule({
      providers: [
        provideStore([AppState, ConfigState, AuthState]),
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: API_CONFIG, useValue: { url: '', web: true } },
        { provide: ToastService, useValue: {} },
        { provide: IdentityService, useValue: {} },
        { provide: NavigationService, useValue: { restart } },
      ],
    });
    store = TestBed.inject(Store);
    http = TestBed.inject(HttpTestingController);
    sessions = TestBed.inject(SessionService);
    store.dispatch(new AuthLoginSuccess(CAMILLE));
  });
  afterEach(() => {
    environment.production = false;
    vi.useRealTimers();
  });

  test.each([
    ['answers', () => http.expectOne('/api/session/logout').flush({})],
    ['fails', () => http.expectOne('/api/session/logout').flush({}, { status: 500, statusText: 'broken' })],
    ['is out of reach', () => http.expectOne('/api/session/logout').error(new ProgressEvent('error'))],
    ['says nothing', () => vi.advanceTimersByTime(5_000)],
  ])('a logout ends the session here at once, and the page when the back end %s', async (_name, answer) => {
    store.dispatch(new AppSetRedirectUrl('/profil', CAMILLE.login));
    const forgetVisitor = vi.spyOn(TestBed.inject(TagService), 'forgetVisitor');
    const done = sessions.logout();
    expect(token()).toBeUndefined();
    expect(forgetVisitor, 'the next visits are not counted as hers').toHaveBeenCalledOnce();
    expect(waiting()).toEqual([undefined, undefined]);
    expect(restart).not.toHaveBeenCalled();
    answer();
    await done;
    expect(restart).toHaveBeenCalledExactlyOnceWith('/connexion?logout=true');
  });

  test.each([
    ['/operations', undefined, '/operations'],
    ['/accueil/cgu', '/profil', '/profil'],
    ['/operations', '/profil', '/operations'],
  ])('a session that the back end ended at %s leads its saver back there', (url, wanted, route) => {
    store.dispatch(new AppSetRedirectUrl(wanted));
    sessions.expire(url);
    expect(waiting()).toEqual([route, getMarque(CAMILLE.login)]);
    expect(restart).toHaveBeenCalledExactlyOnceWith('/connexion');
  });

  test.each([
    ['within the time', 598_000, 0],
    ['too late', 599_000, 1],
    ['before the last sign', -61_000, 1],
  ])('a tab that comes back %s ends %i sessions', async (_name, later, ends) => {
    environment.production = true;
    vi.setSystemTime(Date.now() + later);
    void sessions.resume();
    expect([token() === undefined, document.documentElement.hidden]).toEqual([!!ends, !!ends]);
    document.documentElement.hidden = false;
    http.match('/api/session/logout').forEach((call) => call.flush({}));
  });

  test.each([
    ['when it starts', () => sessions.resume()],
    ['when another tab tells it', () => dispatchEvent(new StorageEvent('storage'))],
  ])('a page whose session has ended elsewhere hides and forgets it %s', (_name, learn) => {
    void learn();
    expect(restart).not.toHaveBeenCalled();
    fermerSession();
    void learn();
    expect(document.documentElement.hidden).toBe(true);
    document.documentElement.hidden = false;
    expect([token(), waiting()]).toEqual([undefined, [undefined, undefined]]);
    expect(restart).toHaveBeenCalledWith('/connexion');
  });

  test.each([
    ['a logout', false],
    ['its time', true],
  ])(
    'a page that the browser brings back after %s only loads anew: the tab may be the next saver’s',
    async (_name, isTempsEcoule) => {
      environment.production = true;
      const revenir = () => dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
      revenir();
      expect(restart).not.toHaveBeenCalled();
      fermerSession(isTempsEcoule);
      sessionStorage.setItem('session', 'suivante');
      revenir();
      expect(document.documentElement.hidden).toBe(true);
      document.documentElement.hidden = false;
      // Meanwhile what the page has asked is refused, and its time is over.
      sessions.expire('/operations');
      await sessions.logout();
      expect(restart).toHaveBeenCalledWith();
      expect(restart.mock.calls.flat(), 'at no other page').toEqual([]);
      expect([token(), sessionStorage.getItem('session')]).toEqual([CAMILLE.token, 'suivante']);
    },
  );

  test('another account takes the place of the open one, which ends first', async () => {
    const done = sessions.replace(NOE, '/operations');
    expect(token()).toBeUndefined();
    http.expectOne('/api/session/logout').flush({});
    await done;
    expect(token()).toBe(NOE.token);
    expect(restart).toHaveBeenCalledExactlyOnceWith('/operations');
  });
});
