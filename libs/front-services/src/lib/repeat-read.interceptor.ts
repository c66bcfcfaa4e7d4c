import { type HttpErrorResponse, type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { retry, throwError, timer } from 'rxjs';

/** A moving train is soon under another mast. */
const PAUSE = 1000;

/** Asks again, twice at most, for what only reads when the connection broke. Orders never leave twice. */
@Injectable()
export class RepeatReadInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const answer$ = next.handle(request);
    if (request.method !== 'GET') return answer$;
    const delay = (failure: HttpErrorResponse, nth: number) =>
      failure.status === 0 ? timer(nth * PAUSE) : throwError(() => failure);
    return answer$.pipe(retry({ count: 2, delay }));
  }
}
