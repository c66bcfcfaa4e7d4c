import { Injectable } from '@angular/core';
import { Action, createSelector, State, type StateContext } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { AddVekError, ClearVekError } from './error.actions';
import { type ErrorStateModel, type VekError, type VekErrorQuery } from './error.model';

@State<ErrorStateModel>({ name: 'ErrorState', defaults: {} })
@Injectable()
export class ErrorState {
  /** The record stored under the query's name when every field of the query is the record's own. */
  static getErrorByObject(query: VekErrorQuery) {
    return createSelector([ErrorState], (errors: ErrorStateModel): VekError | undefined => {
      const error = query.name === undefined ? undefined : errors[query.name];
      const fields = Object.keys(query) as (keyof VekError)[];
      return error && fields.every((field) => query[field] === error[field]) ? error : undefined;
    });
  }

  @Action(AddVekError)
  addError(ctx: StateContext<ErrorStateModel>, { payload }: AddVekError) {
    ctx.patchState({ [payload.name]: payload });
  }

  @Action(ClearVekError)
  clearError(ctx: StateContext<ErrorStateModel>, { payload }: ClearVekError) {
    const { [payload.name ?? '']: _cleared, ...others } = ctx.getState();
    ctx.setState(others);
  }

  @Action(GlobalReinit)
  globalReinit(ctx: StateContext<ErrorStateModel>) {
    ctx.setState({});
  }
}
