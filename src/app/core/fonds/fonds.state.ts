import { inject, Injectable } from '@angular/core';
import { Action, createSelector, State, type StateContext } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { tap } from 'rxjs';
import { GetFondRequest, GetFondVlRequest } from './fonds.actions';
import { FOND_INITIAL_STATE, type FondStateModel } from './fonds.model';
import { FondService } from './fonds.service';

type Ctx = StateContext<FondStateModel>;

const vlKey = (id: string, dateAnnonce = '') => `${dateAnnonce}/${id}`;

@State<FondStateModel>({ name: 'FondState', defaults: FOND_INITIAL_STATE })
@Injectable()
export class FondState {
  private readonly fondService = inject(FondService);

  static getFondById(idFond: string) {
    return createSelector([FondState], ({ fonds }: FondStateModel) => fonds[idFond]);
  }
  static getFondsVlByIds(idsFond: string[], dateAnnonce?: string) {
    return createSelector([FondState], ({ vl }: FondStateModel) =>
      idsFond.map((id) => vl[vlKey(id, dateAnnonce)]).filter(Boolean),
    );
  }

  @Action(GetFondRequest)
  getFond(ctx: Ctx, { idFond }: GetFondRequest) {
    if (idFond in ctx.getState().fonds) return;
    return this.fondService
      .getFond(idFond)
      .pipe(tap((fond) => ctx.patchState({ fonds: { ...ctx.getState().fonds, [idFond]: fond } })));
  }

  @Action(GetFondVlRequest)
  getFondVl(ctx: Ctx, { idsFond, dateAnnonce }: GetFondVlRequest) {
    return this.fondService.getFondsVl(idsFond, dateAnnonce).pipe(
      tap((values) => {
        const vl = Object.fromEntries(values.map((value) => [vlKey(value.fondsDto.id, dateAnnonce), value]));
        ctx.patchState({ vl: { ...ctx.getState().vl, ...vl } });
      }),
    );
  }

  @Action(GlobalReinit)
  globalReinit(ctx: Ctx) {
    ctx.setState(FOND_INITIAL_STATE);
  }
}
