import { type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { ConfigState } from '../config';

const CALLS_WITH_CAPTCHA = [
  'virtualKeyboard',
  'public/loginPerdu',
  'passwordPerdu',
  'resetPassword',
  'renouvellementMotDePasse',
  'changerMotDePasse',
];

/** Passes on the client's wish to go without a captcha; the back end decides. */
@Injectable()
export class DisableCaptchaInterceptor implements HttpInterceptor {
  private readonly store = inject(Store);

  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const off = this.store.selectSnapshot(ConfigState.enableCaptchaFromClient) === false;
    const concerned = off && CALLS_WITH_CAPTCHA.some((fragment) => request.url.includes(fragment));
    return next.handle(concerned ? request.clone({ setParams: { disableCaptcha: 'true' } }) : request);
  }
}
