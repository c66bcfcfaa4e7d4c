import { type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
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
export const disableCaptchaInterceptor: HttpInterceptorFn = (request, next) => {
  const off = inject(Store).selectSnapshot(ConfigState.enableCaptchaFromClient) === false;
  const concerned = off && CALLS_WITH_CAPTCHA.some((fragment) => request.url.includes(fragment));
  return next(concerned ? request.clone({ setParams: { disableCaptcha: 'true' } }) : request);
};
