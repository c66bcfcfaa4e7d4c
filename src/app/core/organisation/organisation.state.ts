import { inject, Injectable } from '@angular/core';
import { Action, createSelector, State, type StateContext } from '@ngxs/store';
import { removeDuplicates } from '@vek/common';
import { tap } from 'rxjs';
import { OrganisationRefresh, OrganisationRequest } from './organisation.actions';
import { ORGANISATION_INITIAL_STATE, type OrganisationStateModel } from './organisation.model';
import { OrganisationService } from './organisation.service';

@State<OrganisationStateModel>({ name: 'OrganisationState', defaults: ORGANISATION_INITIAL_STATE })
@Injectable()
export class OrganisationState {
  private readonly organisationService = inject(OrganisationService);

  static getParamOrga(code: string) {
    return createSelector([OrganisationState], ({ organisation }: OrganisationStateModel) =>
      organisation.find(({ nom }) => nom === code),
    );
  }

  @Action(OrganisationRequest)
  request(ctx: StateContext<OrganisationStateModel>, { payload }: OrganisationRequest) {
    const held = ctx.getState().organisation.map(({ nom }) => nom);
    const missing = payload.filter((code) => !held.includes(code));
    return missing.length ? this.refresh(ctx, { payload: missing }) : undefined;
  }

  @Action(OrganisationRefresh)
  refresh(ctx: StateContext<OrganisationStateModel>, { payload }: OrganisationRefresh) {
    return this.organisationService.getOrganisations(payload).pipe(
      tap((parametres) => {
        const { organisation } = ctx.getState();
        ctx.patchState({ organisation: removeDuplicates([...parametres, ...organisation], 'nom') });
      }),
    );
  }
}
