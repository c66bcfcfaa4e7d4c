import { HttpErrorResponse, type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { isSecuring } from '@vek/services';
import { tap, throwError, timeout } from 'rxjs';
import { SessionExpired } from '../security/auth.actions';
import { AuthState } from '../security/auth.state';

/** A back end that says nothing for this long has failed. An upload that goes on is not silent. */
const SILENCE = 60_000;

/** Every call ends: with an answer, or with a failure that keeps its status and body. */
@Injectable()
export class HttpExceptionInterceptor implements HttpInterceptor {
  private readonly store = inject(Store);
  private readonly router = inject(Router);

  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const silent = () => new HttpErrorResponse({ status: 0, statusText: 'Timeout', url: request.url });
    return next
      .handle(request)
      .pipe(
        timeout({ each: SILENCE, with: () => throwError(silent) }),
        tap({ error: ({ status }: HttpErrorResponse) => this.checkSession(request, status) }),
      );
  }

  /** The back end no longer knows the session: the saver logs in again and comes back to this page. */
  private checkSession({ url, context }: HttpRequest<unknown>, status: number) {
    const hadSession = !!this.store.selectSnapshot(AuthState.token);
    const isEnding = url.includes('/api/session/');
    if (status !== 401 || !hadSession || !url.includes('/api/') || isEnding || isSecuring(context)) return;
    // A page that is still opening is the one to come back to.
    const page = this.router.currentNavigation()?.extractedUrl.toString() ?? this.router.url;
    this.store.dispatch(new SessionExpired(page));
    this.router.navigateByUrl('/connexion', { state: { expired: true } });
  }
}
