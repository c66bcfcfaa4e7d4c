import { HttpErrorResponse, HttpRequest } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { NEVER, type Observable, of, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EnRoute } from '../envoi/en-route';
import { SecurityService } from '../security/security.service';
import { SessionService } from '../security/session.service';
import { httpExceptionInterceptor } from './http-exception.interceptor';

const lecture = new HttpRequest('GET', '/api/individu');
const ordre = new HttpRequest('POST', '/api/individu/rachats', { securityType: 'sms' });
const simulation = new HttpRequest('POST', '/api/individu/rachats/simule', {});

let token: string | undefined;
const expire = vi.fn();

function send(request: HttpRequest<unknown>, session$: Observable<unknown> = of({ isAuthenticated: false })) {
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot: () => token } },
      { provide: Router, useValue: { url: '/operations', currentNavigation: () => null } },
      { provide: SecurityService, useValue: { isSessionValid: () => session$ } },
      { provide: SessionService, useValue: { expire } },
      { provide: EnRoute, useValue: { isIci: () => request === ordre } },
    ],
  });
  const answer$ = new Subject<never>();
  const error = vi.fn();
  TestBed.runInInjectionContext(() => httpExceptionInterceptor(request, () => answer$)).subscribe({ error });
  return { answer$, error };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  expire.mockClear();
});

test.each([
  ['a refused read ends its session', lecture, 'a', 'a', 1],
  ['also one by POST, which was no order', simulation, 'a', 'a', 1],
  ['not the one that has followed', lecture, 'a', 'b', 0],
  ['nor one that was not open yet', lecture, undefined, 'b', 0],
  ['nor one that the saver has ended', lecture, 'a', undefined, 0],
  ['a refused code ends it when the back end says so', ordre, 'a', 'a', 1],
  ['but no later one', ordre, 'a', 'b', 0],
])('%s', (_, request, sent, now, ends) => {
  token = sent;
  const { answer$, error } = send(request);
  token = now;
  answer$.error(new HttpErrorResponse({ status: 401 }));
  expect(error).toHaveBeenCalledOnce();
  expect(expire.mock.calls).toEqual(ends ? [['/operations', request === ordre]] : []);
});

test('a refused code is told also when nobody says whether the session is open', () => {
  token = 'a';
  const { answer$, error } = send(ordre, NEVER);
  answer$.error(new HttpErrorResponse({ status: 401 }));
  vi.advanceTimersByTime(5_000);
  expect(error).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ status: 401 }));
  expect(expire).not.toHaveBeenCalled();
});

test('a back end that says nothing is no broken connection', () => {
  const { error } = send(lecture);
  vi.advanceTimersByTime(60_000);
  expect(error).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ status: 503 }));
});

const PAGE = '<!doctype html><h1>Accès refusé</h1>';
test.each([
  [403, PAGE, 502],
  [412, `\r\n${PAGE}`, 502],
  [404, new Blob([PAGE], { type: 'text/html;charset=utf-8' }), 502],
  [401, PAGE, 401],
  [413, PAGE, 413],
  [403, { message: 'Refusé' }, 403],
  [412, null, 412],
])('%i with %o says %i of the back end', (status, body, said) => {
  token = undefined;
  const { answer$, error } = send(ordre);
  answer$.error(new HttpErrorResponse({ status, error: body }));
  expect(error).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ status: said }));
});
