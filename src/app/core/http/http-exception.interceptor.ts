import { HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { getTrueStatus, isSecuring } from '@vek/calls';
import { catchError, map, type Observable, of, switchMap, throwError, timeout } from 'rxjs';
import { EnRoute } from '../envoi/en-route';
import { AuthState } from '../security/auth.state';
import { SecurityService } from '../security/security.service';
import { SessionService } from '../security/session.service';

/** A back end that says nothing for this long has failed. An upload that goes on is not silent. */
const SILENCE = 60_000;
/** Nobody waits longer to learn that a code was wrong. */
const VERIFICATION = 5_000;

/** Every call ends: with an answer, or with a failure that keeps its status and body. */
export const httpExceptionInterceptor: HttpInterceptorFn = (request, next) => {
  const store = inject(Store);
  const router = inject(Router);
  const security = inject(SecurityService);
  const sessions = inject(SessionService);
  const enRoute = inject(EnRoute);
  const getToken = () => store.selectSnapshot(AuthState.token);
  const session = getToken();
  const silent = () => new HttpErrorResponse({ status: 503, statusText: 'Timeout', url: request.url });

  /** A wrong code or password answers like a session that has ended: the back end tells which it was. */
  const hasSessionEnded = (status: number): Observable<boolean> => {
    const isEnding = request.url.includes('/api/session/');
    if (status !== 401 || !session || !request.url.includes('/api/') || isEnding) return of(false);
    if (!isSecuring(request)) return of(true);
    return security.isSessionValid().pipe(
      timeout(VERIFICATION),
      map(({ isAuthenticated }) => !isAuthenticated),
      catchError(() => of(false)),
    );
  };

  /** The saver comes back to this page; one that is still opening is the one to come back to. */
  const logInAgain = () => {
    // Some only read with POST: nothing was on its way then.
    const isRefuse = request.method !== 'GET' && enRoute.isIci();
    sessions.expire(router.currentNavigation()?.extractedUrl.toString() ?? router.url, isRefuse);
  };

  return next(request).pipe(
    timeout({ each: SILENCE, with: () => throwError(silent) }),
    catchError((answer: HttpErrorResponse) => {
      const status = getTrueStatus(answer.status, answer.error);
      const failure = status === answer.status ? answer : new HttpErrorResponse({ status, url: request.url });
      return hasSessionEnded(status).pipe(
        switchMap((hasEnded) => {
          // A refusal that comes late says nothing of the session that has followed.
          if (hasEnded && session === getToken()) logInAgain();
          return throwError(() => failure);
        }),
      );
    }),
  );
};
