import { inject, Injectable } from '@angular/core';
import { Action, createSelector, Selector, State, type StateContext } from '@ngxs/store';
import { tap } from 'rxjs';
import { ReferentielDeblocagesRequest, ReferentielRequest } from './juridique.actions';
import { JURIDIQUE_INITIAL_STATE, type JuridiqueStateModel } from './juridique.model';
import { JuridiqueService } from './juridique.service';

type Ctx = StateContext<JuridiqueStateModel>;

@State<JuridiqueStateModel>({ name: 'JuridiqueState', defaults: JURIDIQUE_INITIAL_STATE })
@Injectable()
export class JuridiqueState {
  private readonly juridiqueService = inject(JuridiqueService);

  @Selector() static referentiels({ referentiels }: JuridiqueStateModel) {
    return referentiels;
  }
  @Selector() static casDeblocages({ casDeblocages }: JuridiqueStateModel) {
    return casDeblocages;
  }
  @Selector() static deblocageMotifES({ casDeblocages }: JuridiqueStateModel) {
    return casDeblocages.filter((cas) => cas.motifPEE || cas.motifPERCO || cas.motifPERCol || cas.motifPERColCO);
  }
  static getReferentielByCodeSousMotif(code: string) {
    return createSelector([JuridiqueState.referentiels], (list) => list.find((base) => base.codeSousMotif === code));
  }

  @Action(ReferentielRequest)
  referentiels(ctx: Ctx, { reload }: ReferentielRequest) {
    if (ctx.getState().referentiels.length && !reload) return;
    return this.juridiqueService.getReferentiels().pipe(tap((referentiels) => ctx.patchState({ referentiels })));
  }

  @Action(ReferentielDeblocagesRequest)
  casDeblocages(ctx: Ctx) {
    if (ctx.getState().casDeblocages.length) return;
    return this.juridiqueService.getCasDeblocages().pipe(tap((casDeblocages) => ctx.patchState({ casDeblocages })));
  }
}
