import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { tap } from 'rxjs';
import { TagProvider } from '../atinternet';
import { DerniereReponse } from '../utils/derniere-reponse';
import { SessionEnded } from '../security/auth.actions';
import { getCompte } from './comptes';
import {
  CompteChange,
  IndividuConsentementsRequest,
  IndividuContratsPerRequest,
  IndividuRequest,
  IndividuSuccess,
} from './individu.actions';
import { type Individu, INDIVIDU_INITIAL_STATE, type IndividuStateModel } from './individu.model';
import { IndividuService } from './individu.service';
import { isMandatSigne } from './mandat-signe';

type Ctx = StateContext<IndividuStateModel>;

/** The logged-in saver. What changes the record goes through `IndividuProvider`, which loads it anew. */
@State<IndividuStateModel>({ name: 'IndividuState', defaults: INDIVIDU_INITIAL_STATE })
@Injectable()
export class IndividuState {
  private readonly individuService = inject(IndividuService);
  private readonly visites = inject(TagProvider);
  private readonly derniere = new DerniereReponse();

  @Selector() static individu({ individu }: IndividuStateModel) {
    return individu;
  }
  @Selector() static contratsPer({ contratsPer }: IndividuStateModel) {
    return contratsPer;
  }
  @Selector() static consentements({ consentements }: IndividuStateModel) {
    return consentements;
  }
  /** Known of an account that was given in this session. */
  @Selector() static isPremierCompte({ isPremierCompte }: IndividuStateModel) {
    return isPremierCompte;
  }
  /** The saver holds retirement contracts only. */
  @Selector() static isMono83({ individu }: IndividuStateModel) {
    return !!individu?.estIndividuPER && !individu.estIndividuVEK;
  }
  /** A contract debits an account of its own: who holds nothing else has no other, unless it may still be debited. */
  @Selector([IndividuState.isMono83, IndividuState.individu])
  static hasComptePreleve(isMono83: boolean, individu?: Individu) {
    return !isMono83 || isMandatSigne(getCompte(individu, 'PREL'));
  }

  @Action(IndividuRequest)
  request(ctx: Ctx, { reload }: IndividuRequest) {
    if (ctx.getState().individu && !reload) return;
    return this.individuService.getIndividu().pipe(
      this.derniere.garder((individu) => {
        this.visites.setIndividu(individu);
        ctx.patchState({ individu });
      }),
    );
  }

  @Action(IndividuSuccess)
  success(ctx: Ctx, { payload }: IndividuSuccess) {
    ctx.patchState({ individu: { ...ctx.getState().individu, ...payload } as Individu });
  }

  @Action(CompteChange)
  changeCompte(ctx: Ctx, { isPremier }: CompteChange) {
    ctx.patchState({ isPremierCompte: isPremier });
  }

  @Action(SessionEnded)
  endSession(ctx: Ctx) {
    ctx.patchState({ isPremierCompte: undefined });
  }

  @Action(IndividuContratsPerRequest)
  getContratsPer(ctx: Ctx) {
    if (ctx.getState().contratsPer) return;
    return this.individuService.getContratsPer().pipe(tap((contratsPer) => ctx.patchState({ contratsPer })));
  }

  @Action(IndividuConsentementsRequest)
  getConsentements(ctx: Ctx) {
    return this.individuService.getListeConsentements().pipe(tap((consentements) => ctx.patchState({ consentements })));
  }
}
