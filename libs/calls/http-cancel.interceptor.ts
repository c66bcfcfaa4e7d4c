import { type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { merge, NEVER, ReplaySubject, share, takeUntil } from 'rxjs';
import { HttpCancelService, isMarkedToRunOn } from './http-cancel.service';

/**
 * Ends pending reads when the saver leaves the page. What changes something always runs to its end; after the end of the
 * session its answer is dropped, but for that of the logout itself.
 */
export const httpCancelInterceptor: HttpInterceptorFn = (request, next) => {
  const cancel = inject(HttpCancelService);
  const sessionEnded$ = /\/api\/(?!session\/)/.test(request.url) ? cancel.onSessionEnded() : NEVER;
  if (request.method !== 'GET') {
    const running$ = next(request).pipe(share({ connector: () => new ReplaySubject(), resetOnRefCountZero: false }));
    return running$.pipe(takeUntil(sessionEnded$));
  }
  const pageLeft$ = isMarkedToRunOn(request.context) ? NEVER : cancel.onCancelPendingRequests();
  return next(request).pipe(takeUntil(merge(pageLeft$, sessionEnded$)));
};
