import { HttpClient, type HttpResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path } from '@vek/services';
import { map, type Observable } from 'rxjs';
import { type Authentication } from './auth.model';

@Injectable({ providedIn: 'root' })
export class SecurityService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getSsoLoginFromAuthToken({ authToken, loginClone }: { authToken: string; loginClone?: string }) {
    return this.http
      .get<Authentication>(this.api.url + path`/public/sso/${authToken}`, {
        params: loginClone ? { loginClone } : {},
        observe: 'response',
      })
      .pipe(map(withPasswordState));
  }

  abortSession(): Observable<unknown> {
    return this.http.post(`${this.api.url}/api/session/abort`, {});
  }

  logout(): Observable<unknown> {
    return this.http.post(`${this.api.url}/api/session/logout`, {});
  }
}

function withPasswordState({ body, headers }: HttpResponse<Authentication>): Authentication {
  return { ...body!, isPwdSecure: headers.get('X-secure-pwd') !== 'MUST_SECURE' };
}
