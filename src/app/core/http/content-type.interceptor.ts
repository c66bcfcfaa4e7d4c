import { type HttpInterceptorFn } from '@angular/common/http';

/** The insurance partner's calls answer in plain text. */
export const contentTypeInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.url.includes('api/valdoren')) return next(request);
  const types = request.url.includes('telecharger') ? ['text/plain'] : ['application/json', 'text/plain'];
  return next(request.clone({ headers: request.headers.append('Content-Type', types), responseType: 'text' }));
};
