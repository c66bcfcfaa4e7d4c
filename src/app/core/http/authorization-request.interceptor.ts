import { type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/services';
import { ConfigState } from '../config';
import { AuthState } from '../security/auth.state';

/** Adds the session, the platform and the version, for the back end alone. */
@Injectable()
export class AuthorizationRequestInterceptor implements HttpInterceptor {
  private readonly store = inject(Store);
  private readonly api = inject(API_CONFIG);

  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    return next.handle(this.isForBackEnd(request.url) ? this.authorize(request) : request);
  }

  private isForBackEnd(url: string) {
    return new URL(url, location.href).origin === new URL(this.api.url, location.href).origin;
  }

  private authorize(request: HttpRequest<unknown>) {
    const token = this.store.selectSnapshot(AuthState.token);
    const config = this.store.selectSnapshot(ConfigState.config);
    let { headers, withCredentials } = request;
    if (token && config?.environment) {
      headers = headers
        .append('X-quor-authorization', token)
        .append('X-quor-platform-info', platformInfo(config.appVersion));
      withCredentials = true;
    }
    if (config?.versionQuor) headers = headers.append('X-quor-version', config.versionQuor);
    if (environment.basicAuth) {
      headers = headers.append('Authorization', `Basic ${btoa(environment.basicAuth)}`);
      withCredentials = true;
    }
    if (config?.debug === true) {
      document.cookie = 'XDEBUG_SESSION=PHPSTORM';
      withCredentials = true;
    }
    return request.clone({ headers, withCredentials });
  }
}

export function platformInfo(appVersion: string): string {
  if (!Capacitor.isNativePlatform()) return 'Web';
  const parts = appVersion.split('.');
  const build = parts.pop();
  const platform = Capacitor.getPlatform() === 'ios' ? 'ios' : 'android';
  return `App (platform=${platform} / appVersion=${parts.join('.')}-build_${build})`;
}
