import { HttpErrorResponse, HttpRequest } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { of, Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { SecurityService } from '../security/security.service';
import { SessionService } from '../security/session.service';
import { httpExceptionInterceptor } from './http-exception.interceptor';

const lecture = new HttpRequest('GET', '/api/individu');
const ordre = new HttpRequest('POST', '/api/individu/rachats', { securityType: 'sms' });

test.each([
  ['a refused read ends its session', lecture, 'a', 'a', 1],
  ['not the one that has followed', lecture, 'a', 'b', 0],
  ['nor one that was not open yet', lecture, undefined, 'b', 0],
  ['nor one that the saver has ended', lecture, 'a', undefined, 0],
  ['a refused code ends it when the back end says so', ordre, 'a', 'a', 1],
  ['but no later one', ordre, 'a', 'b', 0],
])('%s', (_, request, sent, now, ends) => {
  let token: string | undefined = sent;
  const expire = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot: () => token } },
      { provide: Router, useValue: { url: '/operations', currentNavigation: () => null } },
      { provide: SecurityService, useValue: { isSessionValid: () => of({ isAuthenticated: false }) } },
      { provide: SessionService, useValue: { expire } },
    ],
  });
  const answer$ = new Subject<never>();
  const error = vi.fn();
  TestBed.runInInjectionContext(() => httpExceptionInterceptor(request, () => answer$)).subscribe({ error });
  token = now;
  answer$.error(new HttpErrorResponse({ status: 401 }));
  expect(error).toHaveBeenCalledOnce();
  expect(expire.mock.calls).toEqual(ends ? [['/operations']] : []);
});
