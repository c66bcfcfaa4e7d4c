import { HttpRequest, HttpResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { LexivoState } from '@vek/texts';
import { of } from 'rxjs';
import { expect, test } from 'vitest';
import { ConfigState } from '../config';
import { AuthState } from '../security/auth.state';
import { authorizationRequestInterceptor } from './authorization-request.interceptor';

const SESSION = 'a.b.c';

test.each([
  ['https://back-end.example/api/individu', SESSION],
  ['https://back-end.example/public/theme', SESSION],
  ['https://back-end.example.org/api/individu', null],
  ['https://back-end.example@elsewhere.example/api/individu', null],
  ['https://back-end.example:8443/api/individu', null],
  ['http://back-end.example/api/individu', null],
  ['//elsewhere.example/api/individu', null],
  ['/api/individu', null],
  ['assets/images/logo.svg', null],
])('the session that %s is told: %s', (url, token) => {
  const headers = envoyer(url, SESSION);
  expect(headers?.get('X-quor-authorization')).toBe(token);
  expect(headers?.get('Accept-Language')).toBe(token && 'en-GB');
});

test('the back end knows the language on screen before the login too', () => {
  const headers = envoyer('https://back-end.example/public/loginPerdu');
  expect(headers?.get('Accept-Language')).toBe('en-GB');
  expect(headers?.has('X-quor-authorization')).toBe(false);
});

/** The headers with which a call leaves. */
function envoyer(url: string, session?: string) {
  const config = { environment: 'prod', appVersion: '1.0.0' };
  const slices = new Map<unknown, unknown>([
    [ConfigState.config, config],
    [AuthState.token, session],
    [LexivoState.activeLng, 'en-GB'],
  ]);
  const selectSnapshot = (selector: unknown) => slices.get(selector);
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot } },
      { provide: API_CONFIG, useValue: { url: 'https://back-end.example', web: true } },
    ],
  });
  let sent: HttpRequest<unknown> | undefined;
  const next = (request: HttpRequest<unknown>) => {
    sent = request;
    return of(new HttpResponse());
  };
  TestBed.runInInjectionContext(() => authorizationRequestInterceptor(new HttpRequest('GET', url), next)).subscribe();
  return sent?.headers;
}
