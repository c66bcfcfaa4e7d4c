import { type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';

/** The insurance partner's calls answer in plain text. */
@Injectable()
export class ContentTypeInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    if (!request.url.includes('api/valdoren')) return next.handle(request);
    const types = request.url.includes('telecharger') ? ['text/plain'] : ['application/json', 'text/plain'];
    return next.handle(request.clone({ headers: request.headers.append('Content-Type', types), responseType: 'text' }));
  }
}
