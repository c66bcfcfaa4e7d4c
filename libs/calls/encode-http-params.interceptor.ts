import { type HttpInterceptorFn, type HttpParameterCodec, HttpParams } from '@angular/common/http';

/** Encodes by the rules of URI components, so that `+`, `:` and `@` reach the back end as they were given. */
const uriComponents: HttpParameterCodec = {
  encodeKey: encodeURIComponent,
  encodeValue: encodeURIComponent,
  decodeKey: decodeURIComponent,
  decodeValue: decodeURIComponent,
};

export const encodeHttpParamsInterceptor: HttpInterceptorFn = (request, next) => {
  const params = new HttpParams({ fromString: request.params.toString(), encoder: uriComponents });
  return next(request.clone({ params }));
};
