import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { forkJoin, tap } from 'rxjs';
import {
  ArbitrageAccepte,
  AvertirFondsArbitrage,
  ClearArbitrage,
  EnvoyerArbitrage,
  GetAvoirsEligiblesRequest,
  GetDispositifsEligiblesRequest,
  RepondreArbitrage,
} from './arbitrage.actions';
import { ARBITRAGE_INITIAL_STATE, type ArbitrageStateModel, type ReponsesArbitrage } from './arbitrage.model';
import { ArbitrageService } from './arbitrage.service';

type Ctx = StateContext<ArbitrageStateModel>;

const ETAPES = ['depart', 'source', 'dispositifs', 'cibles'] as const satisfies (keyof ReponsesArbitrage)[];

/** A switch between funds, from the first answer to the confirmation. */
@State<ArbitrageStateModel>({ name: 'ArbitrageState', defaults: ARBITRAGE_INITIAL_STATE })
@Injectable()
export class ArbitrageState {
  private readonly arbitrageService = inject(ArbitrageService);

  @Selector() static dispositifsEligibles({ dispositifsEligibles }: ArbitrageStateModel) {
    return dispositifsEligibles;
  }
  @Selector() static avoirsEligibles({ avoirsEligibles }: ArbitrageStateModel) {
    return avoirsEligibles;
  }
  @Selector() static reponses({ reponses }: ArbitrageStateModel) {
    return reponses;
  }
  @Selector() static avertis({ avertis }: ArbitrageStateModel) {
    return avertis;
  }
  @Selector() static isEnvoye({ isEnvoye }: ArbitrageStateModel) {
    return isEnvoye;
  }
  @Selector() static syntheseArbitrage({ syntheseArbitrage }: ArbitrageStateModel) {
    return syntheseArbitrage;
  }

  @Selector() static seuilAttendu({ seuilAttendu }: ArbitrageStateModel) {
    return seuilAttendu;
  }

  @Action(GetDispositifsEligiblesRequest, { cancelUncompleted: true })
  getDispositifsEligibles(ctx: Ctx) {
    return this.arbitrageService
      .getDispositifsEligibles()
      .pipe(tap((dispositifsEligibles) => ctx.patchState({ dispositifsEligibles })));
  }

  @Action(GetAvoirsEligiblesRequest, { cancelUncompleted: true })
  getAvoirsEligibles(ctx: Ctx, { idsDispositifs }: GetAvoirsEligiblesRequest) {
    return forkJoin(idsDispositifs.map((id) => this.arbitrageService.getAvoirsEligibles(id))).pipe(
      tap((avoirsEligibles) => ctx.patchState({ avoirsEligibles })),
    );
  }

  @Action(RepondreArbitrage)
  repondre(ctx: Ctx, { reponse }: RepondreArbitrage) {
    const { reponses } = ctx.getState();
    const etape = ETAPES.findIndex((cle) => cle in reponse);
    const avant = ETAPES.slice(0, etape).map((cle) => [cle, reponses[cle]]);
    ctx.patchState({
      reponses: { ...Object.fromEntries(avant), ...reponse },
      isEnvoye: false,
      syntheseArbitrage: undefined,
    });
  }

  @Action(AvertirFondsArbitrage)
  avertir(ctx: Ctx, { idFonds }: AvertirFondsArbitrage) {
    ctx.patchState({ avertis: [...ctx.getState().avertis, idFonds] });
  }

  @Action(EnvoyerArbitrage)
  envoyer(ctx: Ctx, { isEnvoye }: EnvoyerArbitrage) {
    ctx.patchState({ isEnvoye });
  }

  @Action(ArbitrageAccepte)
  accepte(ctx: Ctx, { synthese }: ArbitrageAccepte) {
    const seuilAttendu = ctx.getState().reponses.source?.seuil?.seuil;
    ctx.setState({ ...ARBITRAGE_INITIAL_STATE, syntheseArbitrage: synthese, seuilAttendu });
  }

  @Action([ClearArbitrage, GlobalReinit])
  clear(ctx: Ctx) {
    ctx.setState(ARBITRAGE_INITIAL_STATE);
  }
}
