import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { filter, tap } from 'rxjs';
import { ClearGraphePilote, GraphePilotePERRequest, GraphePiloteRequest } from './graphe-pilote.actions';
import { GRAPHE_PILOTE_INITIAL_STATE, type GraphePiloteStateModel } from '@app/core/fonds/graphe-pilote.model';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';

type Ctx = StateContext<GraphePiloteStateModel>;

@State<GraphePiloteStateModel>({ name: 'GraphePiloteState', defaults: GRAPHE_PILOTE_INITIAL_STATE })
@Injectable()
export class GraphePiloteState {
  private readonly graphePiloteService = inject(GraphePiloteService);

  @Selector() static graphePilote({ graphePilote }: GraphePiloteStateModel) {
    return graphePilote;
  }
  @Selector() static graphePilotePER({ graphePilotePer }: GraphePiloteStateModel) {
    return graphePilotePer;
  }

  @Action(GraphePiloteRequest, { cancelUncompleted: true })
  request(ctx: Ctx, { idDispositif, profilDeRisque, dateHorizon }: GraphePiloteRequest) {
    return this.graphePiloteService.getGraphPilote(idDispositif, profilDeRisque, dateHorizon).pipe(
      filter((grille) => grille !== null),
      tap((graphePilote) => ctx.patchState({ graphePilote })),
    );
  }

  @Action(GraphePilotePERRequest, { cancelUncompleted: true })
  requestPer(ctx: Ctx, { payload }: GraphePilotePERRequest) {
    return this.graphePiloteService
      .getGraphPilotePer(payload)
      .pipe(tap((graphePilotePer) => ctx.patchState({ graphePilotePer })));
  }

  @Action(ClearGraphePilote)
  clear(ctx: Ctx) {
    ctx.setState(GRAPHE_PILOTE_INITIAL_STATE);
  }

  @Action(GlobalReinit)
  globalReinit(ctx: Ctx) {
    ctx.setState(GRAPHE_PILOTE_INITIAL_STATE);
  }
}
