import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext, Store } from '@ngxs/store';
import { from, mergeMap, tap } from 'rxjs';
import { ToastService } from '../app/toast.service';
import { ConfigState } from '../config';
import { IdentityService } from '../biometrie';
import { IndividuRequest } from '../individu/individu.actions';
import {
  AuthLoginSuccess,
  AuthorizationChangePassword,
  ClearBioTokenRequest,
  GetBioTokenRequest,
  SessionEnded,
} from './auth.actions';
import { ouvrirSession } from './activite';
import { AUTH_INITIAL_STATE, type AuthStateModel } from './auth.model';
import { SecurityService } from './security.service';

type Ctx = StateContext<AuthStateModel>;

@State<AuthStateModel>({ name: 'AuthState', defaults: AUTH_INITIAL_STATE })
@Injectable()
export class AuthState {
  private readonly securityService = inject(SecurityService);
  private readonly identityService = inject(IdentityService);
  private readonly store = inject(Store);
  private readonly toast = inject(ToastService);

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

  @Action(GetBioTokenRequest)
  keepBioToken(ctx: Ctx) {
    const username = ctx.getState().authentication!.login;
    return this.securityService.getBioToken(this.uuid).pipe(
      mergeMap(({ token }) => this.identityService.login({ username, token })),
      mergeMap(() => this.dire('saved')),
    );
  }

  @Action(ClearBioTokenRequest)
  clearBioToken(_ctx: Ctx, { reason }: ClearBioTokenRequest) {
    return from(this.identityService.logout()).pipe(mergeMap(async () => reason !== 'other' && this.dire(reason)));
  }

  private async dire(suite: 'saved' | 'deleted' | 'renew') {
    const type = await this.identityService.getBiometricType();
    const opts = { duration: suite === 'renew' ? 5000 : 3000 };
    this.toast.dire({ message: `default#ui.token.${type}.${suite}`, opts });
  }

  private get uuid() {
    return this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid;
  }
}
