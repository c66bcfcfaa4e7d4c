import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { mergeMap } from 'rxjs';
import { IndividuRequest, IndividuSuccess } from './individu.actions';
import { INDIVIDU_INITIAL_STATE, type IndividuStateModel } from './individu.model';
import { IndividuService } from './individu.service';

@State<IndividuStateModel>({ name: 'IndividuState', defaults: INDIVIDU_INITIAL_STATE })
@Injectable()
export class IndividuState {
  private readonly individuService = inject(IndividuService);

  @Selector() static individu({ individu }: IndividuStateModel) {
    return individu;
  }

  @Action(IndividuRequest)
  request(ctx: StateContext<IndividuStateModel>, { reload }: IndividuRequest) {
    if (ctx.getState().individu && !reload) return;
    return this.individuService.getIndividu().pipe(mergeMap((individu) => ctx.dispatch(new IndividuSuccess(individu))));
  }

  /** Fields that the answer lacks keep their values: some are written by the client. */
  @Action(IndividuSuccess)
  success(ctx: StateContext<IndividuStateModel>, { payload }: IndividuSuccess) {
    ctx.patchState({ individu: { ...ctx.getState().individu, ...payload }, pending: false });
  }

  @Action(GlobalReinit)
  globalReinit(ctx: StateContext<IndividuStateModel>) {
    ctx.setState(INDIVIDU_INITIAL_STATE);
  }
}
