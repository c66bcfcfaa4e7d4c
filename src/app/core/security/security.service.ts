import { HttpClient, type HttpResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { environment } from '@env';
import { API_CONFIG, path, runsOn, securing } from '@vek/calls';
import { firstValueFrom, map, type Observable, timeout } from 'rxjs';
import {
  type Authentication,
  type AuthenticationDto,
  type Credential,
  type ForgetLogin,
  type ForgottenLogin,
  type ForgottenLoginFound,
  type ForgottenPassword,
  type ForgottenPasswordSent,
  type KeyboardParams,
  type LetterIdentification,
  type PasswordChange,
  type PasswordReset,
  type VirtualKeyboard,
} from './auth.model';

const KEYBOARD: KeyboardParams = {
  width: 52,
  height: 55,
  spacingWidth: 5,
  spacingHeight: 5,
  nbCol: 5,
  nbLine: 2,
  fontSize: 15,
  textColor: 'FFFFFF',
};

const LOGOUT_WAIT = 5_000;

@Injectable({ providedIn: 'root' })
export class SecurityService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** A saver's login. 403: refused; 406: deceased saver; 428: a code was sent by SMS. */
  loginVirtualKeyboard(credential: Credential) {
    return this.authenticate('/public/login/virtualKeyboard', credential);
  }

  /** The login of an advisor who acts for the saver `loginCloneur`. */
  login(credential: Credential, loginCloneur: string) {
    return this.authenticate('/public/login', credential, { loginCloneur });
  }

  /** The session that the one-time token of another site opens, at the site of this page. */
  getSsoLoginFromAuthToken({ authToken, loginClone }: { authToken: string; loginClone?: string }) {
    return this.http
      .get<AuthenticationDto>(environment.backEndApiURI + path`/public/sso/${authToken}`, {
        params: loginClone ? { loginClone } : {},
        observe: 'response',
        context: runsOn(),
      })
      .pipe(map((answer) => ({ ...withPasswordState(answer), isVenuDAilleurs: true })));
  }

  /** Biometrics stand for the password, so nothing asks to change it. */
  authenticateWithBioToken(token: string, uuid?: string): Observable<Authentication> {
    return this.http
      .post<AuthenticationDto>(`${this.api.url}/public/bio/authenticate`, { token, uuid })
      .pipe(map((authentication) => ({ ...withToken(authentication), isPwdSecure: true })));
  }

  getBioToken(uuid?: string) {
    return this.http.post<{ token: string }>(`${this.api.url}/api/bio/token`, { uuid });
  }

  isSessionValid() {
    return this.http.get<{ isAuthenticated: boolean }>(`${this.api.url}/public/session`);
  }

  /** Ends the open session, and waits for the answer, but not for long. It never fails. */
  async logout(): Promise<void> {
    this.http.post(`${this.api.url}/api/session/abort`, {}).subscribe({ error: () => undefined });
    const answer$ = this.http.post(`${this.api.url}/api/session/logout`, {}).pipe(timeout(LOGOUT_WAIT));
    await firstValueFrom(answer$).catch(() => undefined);
  }

  /** Ends a session that was never opened here. */
  refuseSession({ token }: Authentication) {
    const headers = { 'X-quor-authorization': token };
    this.http
      .post(`${environment.backEndApiURI}/api/session/logout`, {}, { headers })
      .subscribe({ error: () => undefined });
  }

  /** How many logins in a row have failed for this identifier. */
  authenticateFails(login: string): Observable<number | undefined> {
    return this.http
      .get<{ nbEchecs?: number }>(`${this.api.url}/public/login/echecs`, { params: { login } })
      .pipe(map(({ nbEchecs }) => nbEchecs));
  }

  getVirtualKeyboard(changes: Partial<KeyboardParams> = {}) {
    const params = { ...KEYBOARD, ...changes };
    return this.http.get<VirtualKeyboard>(`${this.api.url}/public/virtualKeyboard`, { params });
  }

  /** The audio address of each key. */
  getSounds(idKeyboard: string) {
    return this.http.get<{ sounds: string[] }>(this.api.url + path`/public/virtualKeyboard/${idKeyboard}/sounds`);
  }

  changePassword(change: PasswordChange): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/changerMotDePasse`, change, { context: securing() });
  }

  forgetLogin(request: ForgetLogin): Observable<unknown> {
    return this.http.post(`${this.api.url}/public/loginPerdu`, request);
  }

  /** 404: nobody of that name. */
  getForgottenLogin(person: ForgottenLogin) {
    return this.http.post<ForgottenLoginFound>(`${this.api.url}/public/loginPerdu/identification`, person);
  }

  resetForgottenPassword(request: ForgottenPassword) {
    return this.http.post<ForgottenPasswordSent>(`${this.api.url}/public/passwordPerdu`, request);
  }

  /** The token with which the letter is ordered. */
  getForgottenPassword(saver: LetterIdentification) {
    return this.http.post<{ token: string }>(`${this.api.url}/public/passwordPerdu/identification`, saver);
  }

  sendForgottenPasswordByPost(order: { token: string }): Observable<unknown> {
    return this.http.post(`${this.api.url}/public/passwordPerdu/courrier`, order);
  }

  /** Fails when the token of the mailed link has expired. */
  getReinitTokenForPwd(token: string): Observable<unknown> {
    return this.http.post(`${this.api.url}/public/resetPassword/verification`, { token });
  }

  changerMotDePasseToken(reset: PasswordReset): Observable<unknown> {
    return this.http.post(`${this.api.url}/public/resetPassword`, reset);
  }

  /** The identifier of the saver who comes from the benefits portal. */
  getBenifyLogin(token: string): Observable<string> {
    return this.http
      .get<{ login: string }>(this.api.url + path`/public/benify/${token}`)
      .pipe(map(({ login }) => login));
  }

  // Tokens that open a session elsewhere. Each is new and serves once, hence POST.

  getTempToken() {
    return this.http.post<{ generatedToken: string }>(`${this.api.url}/api/sso/token`, {});
  }

  getRolfinToken() {
    return this.http.post<{ token: string }>(`${this.api.url}/api/sso/rolfin/token`, {});
  }

  getNerkToken(idEntr: string) {
    return this.http.post<{ data: string }>(this.api.url + path`/api/sso/nerk/${idEntr}/token`, {});
  }

  getTokenLinkedAccount(username: string) {
    return this.http.post<{ token: string }>(this.api.url + path`/api/sso/compteLie/${username}/token`, {});
  }

  private authenticate(address: string, credential: Credential, params: Record<string, string> = {}) {
    return this.http
      .post<AuthenticationDto>(this.api.url + address, { site: 'zarv', ...credential }, { params, observe: 'response' })
      .pipe(map(withPasswordState));
  }
}

/** An answer without a session is no login. */
function withToken(authentication: AuthenticationDto | null): AuthenticationDto {
  if (!authentication?.token) throw new Error('The login was answered without a session');
  return authentication;
}

function withPasswordState({ body, headers }: HttpResponse<AuthenticationDto>): Authentication {
  return { ...withToken(body), isPwdSecure: headers.get('X-secure-pwd') !== 'MUST_SECURE' };
}
