import { HTTP_INTERCEPTORS, provideHttpClient, withInterceptorsFromDi, withXhr } from '@angular/common/http';
import { NgModule } from '@angular/core';
import {
  DateResponseInterceptor,
  EncodeHttpParamsInterceptor,
  HolesInterceptor,
  HttpCancelInterceptor,
  NoCacheInterceptor,
  RepeatReadInterceptor,
} from '@vek/services';
import { AuthorizationRequestInterceptor } from './authorization-request.interceptor';
import { ContentTypeInterceptor } from './content-type.interceptor';
import { DisableCaptchaInterceptor } from './disable-captcha.interceptor';
import { HttpExceptionInterceptor } from './http-exception.interceptor';

/** The one chain of every call, in the order in which a request passes it. */
const chain = [
  HttpExceptionInterceptor,
  HttpCancelInterceptor,
  RepeatReadInterceptor,
  AuthorizationRequestInterceptor,
  HolesInterceptor,
  DateResponseInterceptor,
  EncodeHttpParamsInterceptor,
  NoCacheInterceptor,
  ContentTypeInterceptor,
  DisableCaptchaInterceptor,
];

@NgModule({
  providers: [
    // XHR reports the progress of uploads, `fetch` does not.
    provideHttpClient(withXhr(), withInterceptorsFromDi()),
    ...chain.map((useClass) => ({ provide: HTTP_INTERCEPTORS, useClass, multi: true })),
  ],
})
export class HttpUtilsModule {}
