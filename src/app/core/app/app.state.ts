import { Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { AppSetBaseUrl, AppSetDocumentAttendu, AppSetRedirectUrl } from './app.actions';
import { SessionEnded } from '../security/auth.actions';
import { getMarque } from '../security/marque';
import { APP_INITIAL_STATE, type AppStateModel } from './app.model';

type Ctx = StateContext<AppStateModel>;

/** What the tab keeps of no business domain. */
@State<AppStateModel>({ name: 'AppState', defaults: APP_INITIAL_STATE })
@Injectable()
export class AppState {
  @Selector() static baseUrl(state: AppStateModel) {
    return state.baseUrl;
  }
  @Selector() static redirectUrl(state: AppStateModel) {
    return state.redirectUrl;
  }
  @Selector() static redirectMarque(state: AppStateModel) {
    return state.redirectMarque;
  }
  @Selector() static documentAttendu(state: AppStateModel) {
    return state.documentAttendu;
  }

  @Action(AppSetBaseUrl)
  setBaseUrl(ctx: Ctx, { url }: AppSetBaseUrl) {
    ctx.patchState({ baseUrl: url });
  }

  @Action(AppSetRedirectUrl)
  setRedirectUrl(ctx: Ctx, { redirectUrl, login }: AppSetRedirectUrl) {
    ctx.patchState({ redirectUrl, redirectMarque: login && getMarque(login) });
  }

  @Action(AppSetDocumentAttendu)
  setDocumentAttendu(ctx: Ctx, { documentAttendu }: AppSetDocumentAttendu) {
    ctx.patchState({ documentAttendu });
  }

  @Action(SessionEnded)
  endSession(ctx: Ctx) {
    ctx.setState(APP_INITIAL_STATE);
  }
}
