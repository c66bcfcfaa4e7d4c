import { inject, Injectable } from '@angular/core';
import { Action, createSelector, Selector, State, type StateContext } from '@ngxs/store';
import { removeDuplicates } from '@vek/common';
import { tap } from 'rxjs';
import { type Individu } from '../individu/individu.model';
import { IndividuState } from '../individu/individu.state';
import { GetALLEntrepriseRequest, GetEntrepriseRequest } from './entreprise.actions';
import { ENTREPRISE_INITIAL_STATE, type Entreprise, type EntrepriseStateModel } from './entreprise.model';
import { EntrepriseService } from './entreprise.service';

type Ctx = StateContext<EntrepriseStateModel>;

const find = (entreprises: Entreprise[], id?: string) => entreprises.find(({ idEntreprise }) => idEntreprise === id);

/** The saver's employers, whose flags open and close features. */
@State<EntrepriseStateModel>({ name: 'EntrepriseState', defaults: ENTREPRISE_INITIAL_STATE })
@Injectable()
export class EntrepriseState {
  private readonly entrepriseService = inject(EntrepriseService);

  @Selector() static getAllEntreprises({ entreprises }: EntrepriseStateModel) {
    return entreprises;
  }
  static getEntreprise(id: string) {
    return createSelector([EntrepriseState.getAllEntreprises], (entreprises) => find(entreprises, id));
  }
  /** The saver's main employer. */
  @Selector([EntrepriseState.getAllEntreprises, IndividuState.individu])
  static getEntrepriseIndividu(entreprises: Entreprise[], individu?: Individu) {
    return find(entreprises, individu?.idEntreprise);
  }
  /** Of an employer that is not known nothing is closed: the mailbox itself tells. */
  @Selector([EntrepriseState.getEntrepriseIndividu])
  static hasMessagerie(entreprise?: Entreprise) {
    return !entreprise || !!entreprise.habilitationEntreprise.flagOuvertureSecureMailBox;
  }
  @Selector([EntrepriseState.getEntrepriseIndividu])
  static displayHelpTabs(entreprise?: Entreprise) {
    if (!entreprise) return undefined;
    const { flagMasquerFichePratique, flagMasquerVideo, flagMasquerDossier } = entreprise.habilitationEntreprise;
    return { flagMasquerFichePratique, flagMasquerVideo, flagMasquerDossier };
  }

  @Action(GetEntrepriseRequest)
  getEntreprise(ctx: Ctx, { id }: GetEntrepriseRequest) {
    if (find(ctx.getState().entreprises, id)) return;
    return this.entrepriseService.getEntreprise(id).pipe(tap((entreprise) => hold(ctx, [entreprise])));
  }

  @Action(GetALLEntrepriseRequest)
  getAll(ctx: Ctx) {
    if (ctx.getState().gotAllEntreprise) return;
    return this.entrepriseService.getAllEntreprise().pipe(
      tap((entreprises) => {
        hold(ctx, entreprises);
        ctx.patchState({ gotAllEntreprise: true });
      }),
    );
  }
}

/** An employer that is held stays as it is. */
function hold(ctx: Ctx, entreprises: Entreprise[]) {
  ctx.patchState({ entreprises: removeDuplicates([...ctx.getState().entreprises, ...entreprises], 'idEntreprise') });
}
