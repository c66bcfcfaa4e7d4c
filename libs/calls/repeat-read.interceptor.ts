import { type HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { retry, throwError, timer } from 'rxjs';

/** A moving train is soon under another mast. */
const PAUSE = 1000;

/** The connection broke, or a server on the way was out of reach. A gateway that gave up (504) has already waited. */
const PASSAGERS = [0, 502, 503];

/** Asks again, twice at most, for what only reads. Orders never leave twice. */
export const repeatReadInterceptor: HttpInterceptorFn = (request, next) => {
  const answer$ = next(request);
  if (request.method !== 'GET') return answer$;
  const delay = (failure: HttpErrorResponse, nth: number) =>
    PASSAGERS.includes(failure.status) ? timer(nth * PAUSE) : throwError(() => failure);
  return answer$.pipe(retry({ count: 2, delay }));
};
