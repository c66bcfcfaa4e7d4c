import { type HttpHandler, type HttpInterceptor, type HttpRequest } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/services';
import { map, type Observable, of, switchMap } from 'rxjs';
import { type Config, ConfigRequest, ConfigState } from '../config';
import { AuthState } from '../security/auth.state';

/** Adds the session, the platform and the version, for the back end alone. */
@Injectable()
export class AuthorizationRequestInterceptor implements HttpInterceptor {
  private readonly store = inject(Store);
  private readonly api = inject(API_CONFIG);

  intercept(request: HttpRequest<unknown>, next: HttpHandler) {
    const { origin, pathname } = new URL(request.url, location.href);
    if (origin !== new URL(this.api.url, location.href).origin) return next.handle(request);
    const token = this.store.selectSnapshot(AuthState.token);
    const config$ = pathname.includes('/api/') ? this.loadedConfig() : of(this.config);
    return config$.pipe(switchMap((config) => next.handle(this.authorize(request, token, config))));
  }

  /** The session is only told to the site that the configuration describes: without one, such a call would be refused. */
  private loadedConfig(): Observable<Config | undefined> {
    return this.config ? of(this.config) : this.store.dispatch(new ConfigRequest()).pipe(map(() => this.config));
  }

  private get config() {
    return this.store.selectSnapshot(ConfigState.config);
  }

  private authorize(request: HttpRequest<unknown>, token?: string, config?: Config) {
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
