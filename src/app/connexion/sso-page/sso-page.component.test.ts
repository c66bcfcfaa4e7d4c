import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, provideRouter, Router } from '@angular/router';
import { type Authentication, AuthLoginSuccess, SecurityService, SessionService } from '@app/core/security';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { BehaviorSubject, defer, type Observable, of, Subject, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { SsoPageComponent } from './sso-page.component';

const CAMILLE: Authentication = { login: '12345678', token: 'a.b.c', isPwdSecure: true };
const NOE: Authentication = { login: '87654321', token: 'd.e.f', isPwdSecure: true };
const CONSEILLER: Authentication = { ...CAMILLE, token: 'g.h.i', agentCloneur: true };

function open(queryParams: object, answer: Observable<Authentication> = of(CAMILLE), ouvert?: Authentication) {
  const exchange = vi.fn(() => answer);
  const refuseSession = vi.fn();
  const replace = vi.fn();
  const dispatch = vi.fn();
  const params = new BehaviorSubject(queryParams);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: ActivatedRoute, useValue: { queryParams: params } },
      { provide: Store, useValue: { dispatch, selectSignal: () => () => ouvert } },
      { provide: SecurityService, useValue: { getSsoLoginFromAuthToken: exchange, refuseSession } },
      { provide: SessionService, useValue: { replace } },
      {
        provide: LexivoProvider,
        useValue: {
          translateKey: (key: string) => key,
          translateText: (key: string) => key,
          langue: () => 'fr-FR',
          debug: () => false,
        },
      },
    ],
  });
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const fixture = TestBed.createComponent(SsoPageComponent);
  fixture.detectChanges();
  const click = (index: number) => fixture.nativeElement.querySelectorAll('button')[index].click();
  return { exchange, refuseSession, replace, dispatch, params, navigate, fixture, click };
}

test.each([
  [undefined, '/dashboard'],
  ['', '/dashboard'],
  ['not Base64!', '/dashboard'],
  [btoa('/operations?x=1'), '/operations?x=1'],
  [btoa('/profil/'), '/profil'],
  [btoa('/connexion/password'), '/dashboard'],
  // "+" arrives as a space.
  ['L2ZvbmRzP25vbT1 ', '/fonds?nom=~'],
])('the callback %s leads to %s', (callbackUrl, route) => {
  const { exchange, dispatch, navigate } = open({ authToken: 'T', callbackUrl });
  expect(exchange).toHaveBeenCalledWith({ authToken: 'T', loginClone: undefined });
  expect(dispatch).toHaveBeenCalledExactlyOnceWith(new AuthLoginSuccess(CAMILLE));
  expect(navigate).toHaveBeenCalledExactlyOnceWith(route, { replaceUrl: true });
});

test('without a token there is no login', () => {
  const { exchange, navigate } = open({ callbackUrl: btoa('/profil') });
  expect(exchange).not.toHaveBeenCalled();
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/', { replaceUrl: true });
});

const refused = throwError(() => new HttpErrorResponse({ status: 403 }));

test('a refused token leads to the login page', () => {
  const { fixture } = open({ authToken: 'T' }, refused);
  expect(fixture.nativeElement.querySelector('a').getAttribute('href')).toBe('/connexion');
  expect(fixture.nativeElement.querySelector('button')).toBeNull();
});

test.each([undefined, CAMILLE])('a call that fails is tried again with the same token, $login open', (ouvert) => {
  const answer = new Subject<Authentication>();
  const answers = [throwError(() => new HttpErrorResponse({ status: 0 })), answer];
  const { exchange, fixture, dispatch, replace, click } = open(
    { authToken: 'T' },
    defer(() => answers.shift()!),
    ouvert,
  );
  expect(fixture.nativeElement.textContent).toContain('ui.page.sso.sans_reponse');
  click(0);
  // The second click of two.
  click(0);
  answer.next(CAMILLE);
  expect(exchange.mock.calls).toEqual([
    [{ authToken: 'T', loginClone: undefined }],
    [{ authToken: 'T', loginClone: undefined }],
  ]);
  expect(ouvert ? replace : dispatch).toHaveBeenCalledTimes(1);
});

test('a refused token changes nothing for the account that is open', () => {
  const { dispatch, replace, navigate, click } = open({ authToken: 'T' }, refused, CAMILLE);
  click(0);
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/dashboard', { replaceUrl: true });
  expect(dispatch).not.toHaveBeenCalled();
  expect(replace).not.toHaveBeenCalled();
});

test('the same account goes on with the new session', () => {
  const { replace } = open({ authToken: 'T' }, of(CAMILLE), CAMILLE);
  expect(replace).toHaveBeenCalledExactlyOnceWith(CAMILLE, '/dashboard');
});

test.each([NOE, CONSEILLER])('another account opens only when its saver agrees: $login, $agentCloneur', (lien) => {
  const yes = open({ authToken: 'T' }, of(lien), CAMILLE);
  expect(yes.replace).not.toHaveBeenCalled();
  yes.click(1);
  yes.fixture.destroy();
  expect(yes.replace).toHaveBeenCalledExactlyOnceWith(lien, '/dashboard');
  expect(yes.refuseSession).not.toHaveBeenCalled();

  TestBed.resetTestingModule();
  const no = open({ authToken: 'T' }, of(lien), CAMILLE);
  no.click(0);
  no.fixture.destroy();
  expect(no.replace).not.toHaveBeenCalled();
  expect(no.refuseSession).toHaveBeenCalledExactlyOnceWith(lien);
});

test('a second link into the open page is followed too', () => {
  const { exchange, refuseSession, params } = open({ authToken: 'T' }, of(NOE), CAMILLE);
  params.next({ authToken: 'U' });
  expect(exchange).toHaveBeenLastCalledWith({ authToken: 'U', loginClone: undefined });
  expect(refuseSession).toHaveBeenCalledExactlyOnceWith(NOE);
});
