import { type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { catchError, from, map } from 'rxjs';
import { type ConfigDto } from '../config';

interface EarlyAnswer {
  /** The session that asked; none for what is public. */
  token?: string;
  body: Promise<unknown>;
}

declare global {
  /** Answers that `start.js` asks for before a page needs them, by address. */
  var earlyAnswers: Map<string, EarlyAnswer> | undefined;
  /** Asks this back end for all that the home needs. */
  var askForHome: ((token: string, config: ConfigDto, url: string) => void) | undefined;
}

/**
 * Takes over what was asked for early: once, for the same session, and while nothing was
 * changed. An early question that failed is asked anew.
 */
export const earlyAnswerInterceptor: HttpInterceptorFn = (request, next) => {
  const { earlyAnswers } = globalThis;
  const early = earlyAnswers?.get(request.urlWithParams);
  if (request.method !== 'GET') earlyAnswers?.clear();
  else earlyAnswers?.delete(request.urlWithParams);
  const token = request.headers.get('X-quor-authorization') ?? undefined;
  if (request.method !== 'GET' || !early || early.token !== token) return next(request);
  return from(early.body).pipe(
    map((body) => new HttpResponse({ body, url: request.urlWithParams })),
    catchError(() => next(request)),
  );
};
