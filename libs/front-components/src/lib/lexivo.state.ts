import { inject, Injectable, Injector } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import {
  GlobalReinit,
  LexivoChangeLanguageAction,
  LexivoSetLanguageAction,
  LexivoToggleAction,
} from './lexivo.actions';
import { LEXIVO_INITIAL_STATE, LEXIVO_PROVIDER, type LexivoStateModel } from './lexivo.model';

const activeLangue = ({ available, activeLng }: LexivoStateModel) =>
  available.find(({ id }) => id === activeLng) ?? available[0];

@State<LexivoStateModel>({ name: 'LexivoState', defaults: LEXIVO_INITIAL_STATE })
@Injectable()
export class LexivoState {
  private readonly injector = inject(Injector);

  @Selector() static display(state: LexivoStateModel) {
    return state.display;
  }
  @Selector() static activeLng(state: LexivoStateModel) {
    return state.activeLng;
  }
  @Selector() static available(state: LexivoStateModel) {
    return state.available;
  }
  @Selector() static languageCode(state: LexivoStateModel) {
    return activeLangue(state).code;
  }

  /** The provider needs the store, which is being made when this slice is. */
  private get provider() {
    return this.injector.get(LEXIVO_PROVIDER);
  }

  @Action(LexivoToggleAction)
  toogleDisplay(ctx: StateContext<LexivoStateModel>) {
    ctx.patchState({ display: !ctx.getState().display });
  }

  @Action(LexivoChangeLanguageAction)
  changeLanguage(_ctx: StateContext<LexivoStateModel>, { payload }: LexivoChangeLanguageAction) {
    return this.provider.changeLanguage(payload);
  }

  @Action(LexivoSetLanguageAction)
  setLanguage(ctx: StateContext<LexivoStateModel>, { payload }: LexivoSetLanguageAction) {
    ctx.patchState({ activeLng: payload });
  }

  /** The texts stay in the language that the engine speaks. */
  @Action(GlobalReinit)
  globalReinit(ctx: StateContext<LexivoStateModel>) {
    const { activeLng } = ctx.getState();
    ctx.setState({ ...LEXIVO_INITIAL_STATE, activeLng: this.provider._i18n.language ?? activeLng });
  }
}
