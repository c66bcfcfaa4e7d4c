import { type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { catchError, from, map } from 'rxjs';
import { getEarlyAnswers } from './early-answers';

/**
 * Takes over what was asked for early: once, for the same session, in the same language, and while nothing was
 * changed. An early question that failed is asked anew.
 */
export const earlyAnswerInterceptor: HttpInterceptorFn = (request, next) => {
  const earlyAnswers = getEarlyAnswers();
  const early = earlyAnswers?.get(request.urlWithParams);
  if (request.method !== 'GET') earlyAnswers?.clear();
  else earlyAnswers?.delete(request.urlWithParams);
  const token = request.headers.get('X-quor-authorization') ?? undefined;
  if (request.method !== 'GET' || !early || early.token !== token) return next(request);
  if (early.language && early.language !== request.headers.get('Accept-Language')) return next(request);
  return from(early.body).pipe(
    map((body) => new HttpResponse({ body, url: request.urlWithParams })),
    catchError(() => next(request)),
  );
};
