import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { HttpCancelService } from '@vek/services';
import { catchError, mergeMap, of, timeout } from 'rxjs';
import { ErrorSecurityEnum, recordFailure, VekErrorType } from '../error-handler';
import { AuthLoginSsoRequest, AuthLoginSuccess, Logout, LogoutSuccess } from './auth.actions';
import { AUTH_INITIAL_STATE, type AuthStateModel } from './auth.model';
import { SecurityService } from './security.service';

/** A logout does not wait longer for the back end. */
const LOGOUT_WAIT = 5_000;

@State<AuthStateModel>({ name: 'AuthState', defaults: AUTH_INITIAL_STATE })
@Injectable()
export class AuthState {
  private readonly securityService = inject(SecurityService);
  private readonly httpCancelService = inject(HttpCancelService);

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
  loginSso(ctx: StateContext<AuthStateModel>, { payload }: AuthLoginSsoRequest) {
    ctx.patchState({ pending: true });
    return this.securityService.getSsoLoginFromAuthToken(payload).pipe(
      catchError((failure) => {
        ctx.patchState({ pending: false });
        return recordFailure(ctx, ErrorSecurityEnum.SECURITY_AUTHENTICATE, VekErrorType.TECHNIQUE)(failure);
      }),
      mergeMap((authentication) => ctx.dispatch([new GlobalReinit(), new AuthLoginSuccess(authentication)])),
    );
  }

  @Action(AuthLoginSuccess)
  loginSuccess(ctx: StateContext<AuthStateModel>, { payload }: AuthLoginSuccess) {
    ctx.setState({ pending: false, authentication: payload, token: payload.token });
  }

  /** The session always ends on this device, whatever the back end answers. */
  @Action(Logout)
  logout(ctx: StateContext<AuthStateModel>) {
    this.securityService.abortSession().subscribe({ error: () => undefined });
    return this.securityService.logout().pipe(
      timeout(LOGOUT_WAIT),
      catchError(() => of(undefined)),
      mergeMap(() => ctx.dispatch([new GlobalReinit(), new LogoutSuccess()])),
    );
  }

  /** The one reset: every slice that holds something of the saver empties itself on this action. */
  @Action(GlobalReinit)
  globalReinit(ctx: StateContext<AuthStateModel>) {
    this.httpCancelService.endSession();
    ctx.setState(AUTH_INITIAL_STATE);
  }
}
