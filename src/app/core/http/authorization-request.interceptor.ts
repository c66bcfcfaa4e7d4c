import { type HttpInterceptorFn, type HttpRequest } from '@angular/common/http';
import { inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { LexivoState } from '@vek/texts';
import { map, type Observable, of, switchMap } from 'rxjs';
import { type Config, ConfigRequest, ConfigState } from '../config';
import { AuthState } from '../security/auth.state';

/** Adds the language on screen, the session, the platform and the version, for the back end alone. */
export const authorizationRequestInterceptor: HttpInterceptorFn = (request, next) => {
  const store = inject(Store);
  const { origin, pathname } = new URL(request.url, location.href);
  if (origin !== new URL(inject(API_CONFIG).url, location.href).origin) return next(request);
  const token = store.selectSnapshot(AuthState.token);
  const config$ = pathname.includes('/api/') ? loadedConfig(store) : of(store.selectSnapshot(ConfigState.config));
  const langue = store.selectSnapshot(LexivoState.activeLng);
  return config$.pipe(switchMap((config) => next(authorize(request, langue, token, config))));
};

/** The session is only told to the site that the configuration describes: without one, such a call would be refused. */
function loadedConfig(store: Store): Observable<Config | undefined> {
  const config = () => store.selectSnapshot(ConfigState.config);
  return config() ? of(config()) : store.dispatch(new ConfigRequest()).pipe(map(config));
}

/** A header for each call stands here, and in `start.js`, which asks for the first answers itself. */
function authorize(request: HttpRequest<unknown>, langue: string, token?: string, config?: Config) {
  let { withCredentials } = request;
  let headers = request.headers.set('Accept-Language', langue);
  if (token && config?.environment && !headers.has('X-quor-authorization')) {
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

function platformInfo(appVersion: string): string {
  if (!Capacitor.isNativePlatform()) return 'Web';
  const parts = appVersion.split('.');
  const build = parts.pop();
  const platform = Capacitor.getPlatform() === 'ios' ? 'ios' : 'android';
  return `App (platform=${platform} / appVersion=${parts.join('.')}-build_${build})`;
}
