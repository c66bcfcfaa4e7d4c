import { type HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { retry, throwError, timer } from 'rxjs';

/** A moving train is soon under another mast. */
const PAUSE = 1000;

/** Asks again, twice at most, for what only reads when the connection broke. Orders never leave twice. */
export const repeatReadInterceptor: HttpInterceptorFn = (request, next) => {
  const answer$ = next(request);
  if (request.method !== 'GET') return answer$;
  const delay = (failure: HttpErrorResponse, nth: number) =>
    failure.status === 0 ? timer(nth * PAUSE) : throwError(() => failure);
  return answer$.pipe(retry({ count: 2, delay }));
};
