import { type HttpInterceptorFn } from '@angular/common/http';
import { InjectionToken } from '@angular/core';
import { throwError } from 'rxjs';

/** Where the back end is, read at every call: a login may move it to another site. */
export interface ApiConfig {
  /** Base URL without a trailing slash; paths such as `/api/...` and `/public/...` follow it. */
  readonly url: string;
  /** True in a browser, false in the phone app. */
  readonly web: boolean;
  /** "name:password" of a site that is not open to everybody yet. */
  readonly basicAuth: string | null;
}

/** For calls by `fetch`, which no interceptor sees. */
export const withBasicAuth = (basicAuth: string | null) => ({
  headers: { ...(basicAuth && { Authorization: `Basic ${btoa(basicAuth)}` }) },
  credentials: basicAuth ? ('include' as const) : ('same-origin' as const),
});

export const API_CONFIG = new InjectionToken<ApiConfig>('API_CONFIG');

/** Stands in a path for a value that is missing. */
const MANQUE = '\0';

/** Nothing leaves for an address with a hole: that call fails, and no other. */
export const pathInterceptor: HttpInterceptorFn = (request, next) =>
  request.url.includes(MANQUE) ? throwError(() => new TypeError('An address lacks a value')) : next(request);

/** Builds a path in which every value is one encoded segment: path`/api/fonds/${id}`. */
export function path(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return parts.reduce((url, part, i) => url + encodeSegment(values[i - 1]) + part);
}

function encodeSegment(value: string | number): string {
  const segment = String(value ?? '');
  // A browser resolves these even when they are escaped, and the call would reach another address.
  return ['', '.', '..'].includes(segment) ? MANQUE : encodeURIComponent(segment);
}
