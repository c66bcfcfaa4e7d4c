import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext, Store } from '@ngxs/store';
import { catchError, of, switchMap, tap } from 'rxjs';
import { IndividuRequest, IndividuState } from '../individu';
import { AuthState } from '../security';
import { transformDateToIso } from '../utils/dates';
import { type Actualite, ActualitesService } from './actualites.service';

export class ActualitesRequest {
  static readonly type = '[Actualites] Actualites Request';
  constructor(readonly reload = false) {}
}
/** The saver has opened it. */
export class ActualiteLue {
  static readonly type = '[Actualites] Actualite Lue';
  constructor(readonly actualite: Actualite) {}
}

interface ActualitesStateModel {
  /** Newest first; absent until they have come. */
  actualites?: Actualite[];
  /** Not opened yet, by id. */
  nonLues: string[];
  /** Up to when everything counts as read. */
  lueJusquau: number;
}

const INITIAL_STATE: ActualitesStateModel = { actualites: undefined, nonLues: [], lueJusquau: 0 };
type Ctx = StateContext<ActualitesStateModel>;

/** News of the account keeper, and which of it the saver has read. */
@State<ActualitesStateModel>({ name: 'ActualitesState', defaults: INITIAL_STATE })
@Injectable()
export class ActualitesState {
  private readonly service = inject(ActualitesService);
  private readonly store = inject(Store);

  @Selector() static actualites({ actualites }: ActualitesStateModel) {
    return actualites;
  }
  @Selector() static nonLues({ nonLues }: ActualitesStateModel) {
    return nonLues;
  }
  /** There is something newer than the last one that was read. */
  @Selector() static hasNouvelles({ actualites, nonLues, lueJusquau }: ActualitesStateModel) {
    return !!actualites?.some(({ id, date }) => nonLues.includes(id) && Date.parse(date) > lueJusquau);
  }

  @Action(ActualitesRequest)
  request(ctx: Ctx, { reload }: ActualitesRequest) {
    if (ctx.getState().actualites && !reload) return;
    return this.service.getActualites().pipe(
      tap((actualites) => {
        const { dtDerNewsLue } = this.store.selectSnapshot(IndividuState.individu) ?? {};
        const lueJusquau = Math.max(ctx.getState().lueJusquau, dtDerNewsLue ? Date.parse(dtDerNewsLue) : 0);
        const nonLues = actualites.filter(({ date }) => Date.parse(date) > lueJusquau).map(({ id }) => id);
        ctx.setState({ actualites, nonLues, lueJusquau });
      }),
    );
  }

  /** An older one, opened later, never takes the date back. What an advisor opens stays new for the saver. */
  @Action(ActualiteLue)
  lire(ctx: Ctx, { actualite: { id, date } }: ActualiteLue) {
    const { nonLues, lueJusquau } = ctx.getState();
    ctx.patchState({ nonLues: nonLues.filter((nonLue) => nonLue !== id) });
    const lue = Date.parse(date);
    if (lue <= lueJusquau || this.store.selectSnapshot(AuthState.isAgentCloneur)) return;
    ctx.patchState({ lueJusquau: lue });
    return this.service.majDateDerNewsLue(transformDateToIso(date)).pipe(
      switchMap(() => ctx.dispatch(new IndividuRequest(true))),
      catchError(() => {
        // The next one that is opened tries again. Whether it was recorded all the same says the saver's record.
        if (ctx.getState().lueJusquau === lue) ctx.patchState({ lueJusquau });
        return ctx.dispatch(new IndividuRequest(true)).pipe(catchError(() => of(undefined)));
      }),
    );
  }
}
