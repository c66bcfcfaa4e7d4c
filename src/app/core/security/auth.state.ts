import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Action, Selector, State, type StateContext, Store } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { HttpCancelService } from '@vek/services';
import { catchError, from, mergeMap, of, shareReplay, tap, throwError, timeout } from 'rxjs';
import { AppSetHasStoredSession, AppSetRedirectUrl, AppShowSnackBar } from '../app/app.actions';
import { isOnTheWay } from '../app/app.model';
import { AppState } from '../app/app.state';
import { ConfigRequest, ConfigState } from '../config';
import { IdentityService } from '../biometrie';
import { IndividuRequest } from '../individu/individu.actions';
import { reloadTranslations } from '../app/service-worker';
import {
  AuthenticateWithBioTokenRequest,
  AuthLoginSsoRequest,
  AuthLoginSuccess,
  AuthReinit,
  AuthorizationChangePassword,
  ClearBioTokenRequest,
  GetBioTokenRequest,
  GetLinkedAccountTokenRequest,
  GetTempToken,
  GetTempTokenNerk,
  GetTempTokenRolfin,
  Logout,
  SessionExpired,
} from './auth.actions';
import { AUTH_INITIAL_STATE, type AuthStateModel } from './auth.model';
import { HandOffService } from './hand-off.service';
import { SecurityService } from './security.service';

type Ctx = StateContext<AuthStateModel>;

/** A logout does not wait longer for the back end. */
const LOGOUT_WAIT = 5_000;

@State<AuthStateModel>({ name: 'AuthState', defaults: AUTH_INITIAL_STATE })
@Injectable()
export class AuthState {
  private readonly securityService = inject(SecurityService);
  private readonly identityService = inject(IdentityService);
  private readonly handOffService = inject(HandOffService);
  private readonly httpCancelService = inject(HttpCancelService);
  private readonly store = inject(Store);
  private readonly router = inject(Router);

  @Selector() static token({ token }: AuthStateModel) {
    return token;
  }
  @Selector() static authentication({ authentication }: AuthStateModel) {
    return authentication;
  }
  @Selector() static isAgentCloneur({ authentication }: AuthStateModel) {
    return authentication?.agentCloneur === true;
  }

  @Action(AuthLoginSsoRequest, { cancelUncompleted: true })
  loginSso(ctx: Ctx, { payload }: AuthLoginSsoRequest) {
    const login$ = this.securityService
      .getSsoLoginFromAuthToken(payload)
      .pipe(tap({ error: () => ctx.patchState({ pending: false }) }));
    return ctx.dispatch(new AuthReinit()).pipe(
      mergeMap(() => ctx.dispatch(new ConfigRequest())),
      tap(() => ctx.patchState({ pending: true })),
      mergeMap(() => login$),
      mergeMap((authentication) => ctx.dispatch(new AuthLoginSuccess(authentication))),
    );
  }

  @Action(AuthLoginSuccess)
  loginSuccess(ctx: Ctx, { payload }: AuthLoginSuccess) {
    ctx.setState({ pending: false, authentication: payload, token: payload.token });
  }

  /** The session ends on this device at once, whatever the back end answers: the calls have left with its token by then. */
  @Action(Logout)
  logout(ctx: Ctx, { comeBackTo }: Logout) {
    this.securityService.abortSession().subscribe({ error: () => undefined });
    const answer$ = this.securityService.logout().pipe(
      timeout(LOGOUT_WAIT),
      catchError(() => of(undefined)),
      shareReplay(1),
    );
    answer$.subscribe();
    return ctx.dispatch(comeBackTo ? new SessionExpired(comeBackTo) : new GlobalReinit()).pipe(
      mergeMap(() => answer$),
      tap(() => void reloadTranslations()),
    );
  }

  @Action(AuthReinit)
  reinit(ctx: Ctx) {
    const redirectUrl = this.store.selectSnapshot(AppState.redirectUrl);
    const login = this.store.selectSnapshot(AppState.redirectLogin);
    return ctx.dispatch([new GlobalReinit(), new AppSetRedirectUrl(redirectUrl, login)]);
  }

  @Action(SessionExpired)
  expire(ctx: Ctx, { url }: SessionExpired) {
    const login = ctx.getState().authentication?.login;
    const wanted = this.store.selectSnapshot(AppState.redirectUrl);
    return ctx.dispatch([new GlobalReinit(), new AppSetRedirectUrl((isOnTheWay(url) && wanted) || url, login)]);
  }

  /** The one reset: every slice that holds something of the saver empties itself on this action. */
  @Action(GlobalReinit)
  globalReinit(ctx: Ctx) {
    this.httpCancelService.endSession();
    ctx.setState(AUTH_INITIAL_STATE);
  }

  @Action(AuthorizationChangePassword)
  changePassword(ctx: Ctx, { payload }: AuthorizationChangePassword) {
    return this.securityService.changePassword(payload).pipe(
      tap(() => {
        ctx.patchState({ authentication: { ...ctx.getState().authentication!, isPwdSecure: true } });
        ctx.dispatch(new IndividuRequest(true));
      }),
    );
  }

  @Action(GetBioTokenRequest)
  keepBioToken(ctx: Ctx) {
    const username = ctx.getState().authentication!.login;
    return this.securityService.getBioToken(this.uuid).pipe(
      mergeMap(({ token }) => this.identityService.login({ username, token })),
      mergeMap(() => this.tellStoredSession(ctx, true, 'saved', 3000)),
    );
  }

  /** Only a refusal makes the kept token useless: a lost connection does not. */
  @Action(AuthenticateWithBioTokenRequest, { cancelUncompleted: true })
  loginWithBioToken(ctx: Ctx, { token }: AuthenticateWithBioTokenRequest) {
    if (ctx.getState().token) return;
    return this.securityService.authenticateWithBioToken(token, this.uuid).pipe(
      catchError((failure: HttpErrorResponse) => {
        const told$ = [401, 403].includes(failure.status)
          ? this.dropBioToken(ctx, 'renew', 5000).pipe(tap(() => this.router.navigateByUrl('/logout')))
          : ctx.dispatch(new AppShowSnackBar());
        return told$.pipe(mergeMap(() => throwError(() => failure)));
      }),
      mergeMap((authentication) => ctx.dispatch(new AuthLoginSuccess(authentication))),
    );
  }

  @Action(ClearBioTokenRequest)
  clearBioToken(ctx: Ctx) {
    return this.dropBioToken(ctx, 'deleted', 3000);
  }

  @Action(GetTempToken)
  openKiv(ctx: Ctx, { payload }: GetTempToken) {
    return this.handOffService.openKiv(payload, ctx.getState().authentication);
  }

  @Action(GetTempTokenRolfin)
  openPartner(ctx: Ctx, { payload }: GetTempTokenRolfin) {
    return this.handOffService.openPartner(payload, ctx.getState().authentication);
  }

  @Action(GetTempTokenNerk)
  openShareholderPortal(ctx: Ctx, { payload }: GetTempTokenNerk) {
    return ctx.getState().token ? this.handOffService.openShareholderPortal(payload) : undefined;
  }

  @Action(GetLinkedAccountTokenRequest)
  openLinkedAccount(ctx: Ctx, { username }: GetLinkedAccountTokenRequest) {
    return ctx.getState().token ? this.handOffService.openLinkedAccount(username) : undefined;
  }

  private dropBioToken(ctx: Ctx, outcome: string, duration: number) {
    return from(this.identityService.logout()).pipe(
      mergeMap(() => this.tellStoredSession(ctx, false, outcome, duration)),
    );
  }

  private tellStoredSession(ctx: Ctx, stored: boolean, outcome: string, duration: number) {
    return from(this.identityService.getBiometricType()).pipe(
      mergeMap((type) =>
        ctx.dispatch([
          new AppSetHasStoredSession(stored),
          new AppShowSnackBar({ message: `default#ui.token.${type}.${outcome}`, opts: { duration } }),
        ]),
      ),
    );
  }

  private get uuid() {
    return this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid;
  }
}
