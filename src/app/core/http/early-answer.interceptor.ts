import { HttpErrorResponse, HttpHeaders, type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { catchError, defer, from, map, throwError } from 'rxjs';
import { getEarlyAnswers } from './early-answers';

/**
 * Takes over what was asked for early: once, for the same session, in the same language, and while nothing was
 * changed. An early question that failed is asked anew: at once, or after a pause like any other where the site is busy.
 */
export const earlyAnswerInterceptor: HttpInterceptorFn = (request, next) => {
  const earlyAnswers = getEarlyAnswers();
  const early = earlyAnswers?.get(request.urlWithParams);
  if (request.method !== 'GET') earlyAnswers?.clear();
  else earlyAnswers?.delete(request.urlWithParams);
  const token = request.headers.get('X-quor-authorization') ?? undefined;
  if (request.method !== 'GET' || !early || early.token !== token) return next(request);
  if (early.language && early.language !== request.headers.get('Accept-Language')) return next(request);
  let isTaken = false;
  return defer(() => {
    if (isTaken) return next(request);
    isTaken = true;
    return from(early.body).pipe(
      map((body) => new HttpResponse({ body, url: request.urlWithParams })),
      catchError((failure: unknown) => {
        if (!(failure instanceof Response) || ![502, 503].includes(failure.status)) return next(request);
        const { status, headers } = failure;
        return throwError(() => new HttpErrorResponse({ status, headers: new HttpHeaders(headers) }));
      }),
    );
  });
};
