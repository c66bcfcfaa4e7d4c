import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext, Store } from '@ngxs/store';
import { of, switchMap } from 'rxjs';
import { IndividuContratsPerRequest } from '../individu/individu.actions';
import { type ContratsPer } from '../individu/individu.model';
import { IndividuState } from '../individu/individu.state';
import { DerniereReponse } from '../utils/derniere-reponse';
import { optionnel } from '../utils/optionnel';
import { getCartes } from './cartes';
import { GetProjetsDivepRequest, NewDispositifRequest } from './dispositifs.actions';
import { DISPOSITIFS_INITIAL_STATE, type DispositifsStateModel } from './dispositifs.model';
import { DispositifsService } from './dispositifs.service';

type Ctx = StateContext<DispositifsStateModel>;

/** The saver's plans with their funds. */
@State<DispositifsStateModel>({ name: 'DispositifsState', defaults: DISPOSITIFS_INITIAL_STATE })
@Injectable()
export class DispositifsState {
  private readonly dispositifsService = inject(DispositifsService);
  private readonly store = inject(Store);
  private readonly derniere = new DerniereReponse();
  private readonly derniersProjets = new DerniereReponse();

  @Selector() static allDispositifs({ dispositifs }: DispositifsStateModel) {
    return dispositifs;
  }
  @Selector() static dispositifsDivep({ dispositifsDivep }: DispositifsStateModel) {
    return dispositifsDivep;
  }
  /** Absent while no plans are loaded. */
  @Selector([DispositifsState.allDispositifs, DispositifsState.dispositifsDivep, IndividuState.contratsPer])
  static getCartes(
    dispositifs: DispositifsStateModel['dispositifs'],
    projets: DispositifsStateModel['dispositifsDivep'],
    contratsPer?: ContratsPer,
  ) {
    return dispositifs && getCartes(dispositifs, projets, contratsPer?.contrats);
  }

  @Action(NewDispositifRequest)
  request(ctx: Ctx, { reload }: NewDispositifRequest) {
    ctx.dispatch(new GetProjetsDivepRequest(reload)).subscribe({ error: () => undefined });
    const individu = this.store.selectSnapshot(IndividuState.individu);
    const idEntDivEp = individu?.idEntDivEp || individu?.idEntDivEpAcces;
    // A login asks for the plans together with the saver's record, which may then name others.
    if (idEntDivEp !== ctx.getState().idEntDivEp) ctx.patchState({ idEntDivEp, dispositifs: undefined });
    // A contract that pays an annuity is empty and closed: its own record tells. The other plans do without.
    const contrats$ = individu?.estIndividuRentier
      ? optionnel(this.store.dispatch(new IndividuContratsPerRequest()))
      : of(undefined);
    if (ctx.getState().dispositifs && !reload) return contrats$;
    return contrats$.pipe(
      switchMap(() => this.dispositifsService.getDispositifs({ idEntDivEp })),
      this.derniere.garder((dispositifs) => {
        if (idEntDivEp === ctx.getState().idEntDivEp) ctx.patchState({ dispositifs });
      }),
    );
  }

  @Action(GetProjetsDivepRequest)
  projetsDivep(ctx: Ctx, { clearCache }: GetProjetsDivepRequest) {
    if (ctx.getState().dispositifsDivep && !clearCache) return;
    return this.dispositifsService
      .getProjetsDivep()
      .pipe(this.derniersProjets.garder((dispositifsDivep) => ctx.patchState({ dispositifsDivep })));
  }
}
