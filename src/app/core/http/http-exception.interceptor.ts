import { HttpErrorResponse, type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { throwError, timeout } from 'rxjs';

/** A back end that says nothing for this long has failed. An upload that goes on is not silent. */
const SILENCE = 60_000;

/** Every call ends: with an answer, or with a failure that keeps its status and body. */
@Injectable()
export class HttpExceptionInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const silent = () => new HttpErrorResponse({ status: 0, statusText: 'Timeout', url: request.url });
    return next.handle(request).pipe(timeout({ each: SILENCE, with: () => throwError(silent) }));
  }
}
