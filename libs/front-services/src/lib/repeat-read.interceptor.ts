import { type HttpErrorResponse, type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { retry, throwError, timer } from 'rxjs';

/** A moving train is soon under another mast. */
const PAUSE = 1000;

/** Asks once more for what only reads when the connection broke. Orders never leave twice. */
@Injectable()
export class RepeatReadInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const answer$ = next.handle(request);
    if (request.method !== 'GET') return answer$;
    const delay = (failure: HttpErrorResponse) => (failure.status === 0 ? timer(PAUSE) : throwError(() => failure));
    return answer$.pipe(retry({ count: 1, delay }));
  }
}
