import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { tap } from 'rxjs';
import { IndividuRequest } from '../individu/individu.actions';
import { AuthLoginSuccess, AuthorizationChangePassword, SessionEnded } from './auth.actions';
import { ouvrirSession } from './activite';
import { AUTH_INITIAL_STATE, type AuthStateModel } from './auth.model';
import { SecurityService } from './security.service';

type Ctx = StateContext<AuthStateModel>;

@State<AuthStateModel>({ name: 'AuthState', defaults: AUTH_INITIAL_STATE })
@Injectable()
export class AuthState {
  private readonly securityService = inject(SecurityService);

  @Selector() static token({ token }: AuthStateModel) {
    return token;
  }
  @Selector() static authentication({ authentication }: AuthStateModel) {
    return authentication;
  }
  @Selector() static isVenuDAilleurs({ isVenuDAilleurs }: AuthStateModel) {
    return isVenuDAilleurs;
  }
  @Selector() static isAgentCloneur({ authentication }: AuthStateModel) {
    return authentication?.agentCloneur === true;
  }

  @Action(AuthLoginSuccess)
  loginSuccess(ctx: Ctx, { payload }: AuthLoginSuccess) {
    ouvrirSession();
    ctx.setState({ authentication: payload, token: payload.token });
  }

  @Action(SessionEnded)
  endSession(ctx: Ctx, { fin }: SessionEnded) {
    const isVenuDAilleurs = fin && ctx.getState().authentication?.isVenuDAilleurs;
    ctx.setState({ ...AUTH_INITIAL_STATE, isVenuDAilleurs });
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
}
