import { type HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { retry, throwError, timer } from 'rxjs';

/** A moving train is soon under another mast. */
const PAUSE = 1000;
/** Seconds. Where a site asks for a longer pause, or names a day, the saver reads at once what is missing. */
const PATIENCE = 5;

/** The connection broke, or a server on the way was out of reach. A gateway that gave up (504) has already waited. */
const PASSAGERS = [0, 502, 503];

/** Asks again, twice at most, for what only reads. Orders never leave twice. */
export const repeatReadInterceptor: HttpInterceptorFn = (request, next) => {
  const answer$ = next(request);
  if (request.method !== 'GET') return answer$;
  const delay = (failure: HttpErrorResponse, nth: number) => {
    if (!PASSAGERS.includes(failure.status)) return throwError(() => failure);
    const asked = Number(failure.headers.get('Retry-After'));
    // All who failed together don't come back together.
    if (asked <= PATIENCE) return timer((Math.max(nth, asked) + Math.random()) * PAUSE);
    return throwError(() => failure);
  };
  return answer$.pipe(retry({ count: 2, delay }));
};
