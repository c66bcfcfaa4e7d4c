import { type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';

@Injectable()
export class NoCacheInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const headers = request.headers
      .append('Cache-Control', 'max-age=0, no-cache, no-store, must-revalidate')
      .append('Pragma', 'no-cache');
    return next.handle(request.clone({ headers }));
  }
}
