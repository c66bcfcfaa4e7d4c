import { Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { LexivoSetLanguageAction, LexivoToggleAction } from './lexivo.actions';
import { LEXIVO_INITIAL_STATE, type LexivoStateModel } from './lexivo.model';

const activeLangue = ({ available, activeLng }: LexivoStateModel) =>
  available.find(({ id }) => id === activeLng) ?? available[0];

@State<LexivoStateModel>({ name: 'LexivoState', defaults: LEXIVO_INITIAL_STATE })
@Injectable()
export class LexivoState {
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

  @Action(LexivoToggleAction)
  toogleDisplay(ctx: StateContext<LexivoStateModel>) {
    ctx.patchState({ display: !ctx.getState().display });
  }

  @Action(LexivoSetLanguageAction)
  setLanguage(ctx: StateContext<LexivoStateModel>, { payload }: LexivoSetLanguageAction) {
    ctx.patchState({ activeLng: payload });
  }
}
