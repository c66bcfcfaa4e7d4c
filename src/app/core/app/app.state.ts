import { inject, Injectable, Injector } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import {
  AppIsLoading,
  AppSetAppObsolete,
  AppSetAppToUpdate,
  AppSetBaseUrl,
  AppSetDocumentAttendu,
  AppSetHasStoredSession,
  AppSetRedirectUrl,
  AppShowSnackBar,
  AppUpdateBiometrics,
} from './app.actions';
import { SessionEnded } from '../security/auth.actions';
import { getMarque } from '../security/marque';
import { APP_INITIAL_STATE, type AppStateModel } from './app.model';
import { ToastService } from '@app/core/app/toast.service';

type Ctx = StateContext<AppStateModel>;

/** State that belongs to no business domain. */
@State<AppStateModel>({ name: 'AppState', defaults: APP_INITIAL_STATE })
@Injectable()
export class AppState {
  private readonly toast = inject(ToastService);
  private readonly injector = inject(Injector);

  @Selector() static baseUrl(state: AppStateModel) {
    return state.baseUrl;
  }
  @Selector() static isBiometricsAvailable(state: AppStateModel) {
    return state.biometricsAvailable;
  }
  @Selector() static biometricTypeInUse(state: AppStateModel) {
    return state.biometricTypeInUse;
  }
  @Selector() static hasStoredSession(state: AppStateModel) {
    return state.hasStoredSession;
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
  @Selector() static loading(state: AppStateModel) {
    return state.loading;
  }
  @Selector() static appToUpdate(state: AppStateModel) {
    return state.appToUpdate;
  }
  @Selector() static appObsolete(state: AppStateModel) {
    return state.appObsolete;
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

  @Action(AppIsLoading)
  isLoadingSuccess(ctx: Ctx, { loading }: AppIsLoading) {
    ctx.patchState({ loading });
  }

  @Action(AppUpdateBiometrics)
  updateBiometrics(ctx: Ctx, { payload }: AppUpdateBiometrics) {
    const { available, biometricType, hasStoredSession } = payload;
    ctx.patchState({ biometricsAvailable: available, biometricTypeInUse: biometricType, hasStoredSession });
  }

  @Action(AppSetHasStoredSession)
  setHasStoredSession(ctx: Ctx, { hasStoredSession }: AppSetHasStoredSession) {
    ctx.patchState({ hasStoredSession });
  }

  @Action(AppSetAppToUpdate)
  appToUpdateFlag(ctx: Ctx, { appToUpdate }: AppSetAppToUpdate) {
    ctx.patchState({ appToUpdate });
  }

  @Action(AppSetAppObsolete)
  appObsoleteFlag(ctx: Ctx, { appObsolete }: AppSetAppObsolete) {
    ctx.patchState({ appObsolete });
  }

  @Action(AppShowSnackBar)
  showSnackBar(_ctx: Ctx, { payload }: AppShowSnackBar) {
    const text = this.injector.get(LexivoProvider).translateText(payload?.message ?? 'ui.page.error.generic');
    void this.toast.showSnackBar(text, payload?.action, payload?.opts);
  }

  /** The base URL goes with the session that moved it; what is known of the installed version stays. */
  @Action(SessionEnded)
  endSession(ctx: Ctx) {
    const { appToUpdate, appObsolete } = ctx.getState();
    ctx.setState({ ...APP_INITIAL_STATE, appToUpdate, appObsolete });
  }
}
