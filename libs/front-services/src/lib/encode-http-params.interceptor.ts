import {
  type HttpHandler,
  type HttpInterceptor,
  type HttpParameterCodec,
  HttpParams,
  type HttpRequest,
} from '@angular/common/http';
import { Injectable } from '@angular/core';

/** Encodes by the rules of URI components, so that `+`, `:` and `@` reach the back end as they were given. */
const uriComponents: HttpParameterCodec = {
  encodeKey: encodeURIComponent,
  encodeValue: encodeURIComponent,
  decodeKey: decodeURIComponent,
  decodeValue: decodeURIComponent,
};

@Injectable()
export class EncodeHttpParamsInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const params = new HttpParams({ fromString: request.params.toString(), encoder: uriComponents });
    return next.handle(request.clone({ params }));
  }
}
