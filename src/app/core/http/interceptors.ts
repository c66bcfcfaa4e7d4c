import {
  dateResponseInterceptor,
  encodeHttpParamsInterceptor,
  holesInterceptor,
  httpCancelInterceptor,
  noCacheInterceptor,
  pathInterceptor,
  repeatReadInterceptor,
} from '@vek/calls';
import { authorizationRequestInterceptor } from './authorization-request.interceptor';
import { contentTypeInterceptor } from './content-type.interceptor';
import { disableCaptchaInterceptor } from './disable-captcha.interceptor';
import { earlyAnswerInterceptor } from './early-answer.interceptor';
import { httpExceptionInterceptor } from './http-exception.interceptor';

/** The one chain of every call, in the order in which a request passes it. */
export const interceptors = [
  pathInterceptor,
  httpExceptionInterceptor,
  httpCancelInterceptor,
  repeatReadInterceptor,
  authorizationRequestInterceptor,
  holesInterceptor,
  dateResponseInterceptor,
  encodeHttpParamsInterceptor,
  noCacheInterceptor,
  contentTypeInterceptor,
  disableCaptchaInterceptor,
  earlyAnswerInterceptor,
];
