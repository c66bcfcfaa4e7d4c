/*
 * Adds headers that ask for a fresh answer, on a clone, since a request can't be changed.
 */
import { type HttpInterceptorFn } from '@angular/common/http';

export const noCacheInterceptor: HttpInterceptorFn = (request, next) => {
  const headers = request.headers
    .append('Cache-Control', 'max-age=0, no-cache, no-store, must-revalidate')
    .append('Pragma', 'no-cache');
  return next(request.clone({ headers }));
};
