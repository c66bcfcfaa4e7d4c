import { type HttpEvent, type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { merge, NEVER, type Observable, ReplaySubject, share, takeUntil } from 'rxjs';
import { HttpCancelService, isMarkedToRunOn } from './http-cancel.service';

/**
 * Ends pending reads when the saver leaves the page. What changes something always runs to its end; after the end of the
 * session its answer is dropped, but for that of the logout itself.
 */
@Injectable()
export class HttpCancelInterceptor implements HttpInterceptor {
  private readonly cancel = inject(HttpCancelService);

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const sessionEnded$ = /\/api\/(?!session\/)/.test(request.url) ? this.cancel.onSessionEnded() : NEVER;
    if (request.method !== 'GET') {
      const running$ = next
        .handle(request)
        .pipe(share({ connector: () => new ReplaySubject(), resetOnRefCountZero: false }));
      return running$.pipe(takeUntil(sessionEnded$));
    }
    const pageLeft$ = isMarkedToRunOn(request.context) ? NEVER : this.cancel.onCancelPendingRequests();
    return next.handle(request).pipe(takeUntil(merge(pageLeft$, sessionEnded$)));
  }
}
