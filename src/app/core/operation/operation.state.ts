import { inject, Injectable } from '@angular/core';
import { Action, createSelector, Selector, State, type StateContext } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { tap } from 'rxjs';
import { OPERATION_INITIAL_STATE, type OperationQuery, type OperationStateModel } from './operation.model';
import { OperationService } from './operation.service';

export class OperationEnCoursRequest {
  static readonly type = '[Operation] En Cours Request';
  constructor(readonly typeOI: string) {}
}

/** Loads the operations of the year of `dtDebut`, once, `limit` at a time. */
export class OperationByYearRequest {
  static readonly type = '[Operation] By Year Request';
  constructor(readonly payload: OperationQuery & { dtDebut: string; limit: number }) {}
}

/** An order has changed the lists: those of past years are loaded anew when they are next asked for. */
export class OperationsChangees {
  static readonly type = '[Operation] Changees';
}

type Ctx = StateContext<OperationStateModel>;

@State<OperationStateModel>({ name: 'OperationState', defaults: OPERATION_INITIAL_STATE })
@Injectable()
export class OperationState {
  private readonly operationService = inject(OperationService);

  @Selector() static operationsEncours({ operationsEnCours }: OperationStateModel) {
    return operationsEnCours;
  }
  static operationsByYear(year: number) {
    return createSelector([OperationState], ({ operationByYear }: OperationStateModel) =>
      year in operationByYear ? operationByYear[year] : undefined,
    );
  }

  @Action(OperationEnCoursRequest, { cancelUncompleted: true })
  getOperationEnCours(ctx: Ctx, { typeOI }: OperationEnCoursRequest) {
    return this.operationService
      .getOperationsEnCours(typeOI)
      .pipe(tap((operationsEnCours) => ctx.patchState({ operationsEnCours })));
  }

  @Action(OperationByYearRequest)
  operationByYear(ctx: Ctx, { payload }: OperationByYearRequest) {
    const year = Number(payload.dtDebut.slice(-4));
    if (year in ctx.getState().operationByYear) return;
    return this.operationService.getToutesOperations(payload).pipe(
      tap((operations) => {
        ctx.patchState({ operationByYear: { ...ctx.getState().operationByYear, [year]: operations } });
      }),
    );
  }

  @Action(OperationsChangees)
  changees(ctx: Ctx) {
    ctx.patchState({ operationByYear: {} });
  }

  @Action(GlobalReinit)
  globalReinit(ctx: Ctx) {
    ctx.setState(OPERATION_INITIAL_STATE);
  }
}
