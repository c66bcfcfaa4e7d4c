import { HttpErrorResponse, type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { isSecuring } from '@vek/services';
import { catchError, map, type Observable, of, switchMap, throwError, timeout } from 'rxjs';
import { SessionExpired } from '../security/auth.actions';
import { AuthState } from '../security/auth.state';
import { SecurityService } from '../security/security.service';

/** A back end that says nothing for this long has failed. An upload that goes on is not silent. */
const SILENCE = 60_000;

/** Every call ends: with an answer, or with a failure that keeps its status and body. */
@Injectable()
export class HttpExceptionInterceptor implements HttpInterceptor {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);

  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const silent = () => new HttpErrorResponse({ status: 0, statusText: 'Timeout', url: request.url });
    const session = this.token;
    return next.handle(request).pipe(
      timeout({ each: SILENCE, with: () => throwError(silent) }),
      catchError((failure: HttpErrorResponse) =>
        this.hasSessionEnded(request, failure.status, session).pipe(
          switchMap((hasEnded) => {
            // A refusal that comes late says nothing of the session that has followed.
            if (hasEnded && session === this.token) this.logInAgain();
            return throwError(() => failure);
          }),
        ),
      ),
    );
  }

  /** A wrong code or password answers like a session that has ended: the back end tells which it was. */
  private hasSessionEnded(request: HttpRequest<unknown>, status: number, session?: string): Observable<boolean> {
    const isEnding = request.url.includes('/api/session/');
    if (status !== 401 || !session || !request.url.includes('/api/') || isEnding) return of(false);
    if (!isSecuring(request)) return of(true);
    return this.injector
      .get(SecurityService)
      .isSessionValid()
      .pipe(
        map(({ isAuthenticated }) => !isAuthenticated),
        catchError(() => of(false)),
      );
  }

  private get token() {
    return this.store.selectSnapshot(AuthState.token);
  }

  /** The saver comes back to this page; one that is still opening is the one to come back to. */
  private logInAgain() {
    this.store.dispatch(
      new SessionExpired(this.router.currentNavigation()?.extractedUrl.toString() ?? this.router.url),
    );
    this.router.navigateByUrl('/connexion', { state: { expired: true } });
  }
}
