import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { API_CONFIG, runsOn } from '@vek/services';
import { tap } from 'rxjs';

/** The saver as an employee of one employer. */
export interface SalarieDto {
  idEntreprise: string;
  libelleEntreprise: string;
  statut: 'PRESENT' | 'SORTI' | 'RETRAITE';
  sousStatut?: string;
  /** "Y" for the main employer. */
  flagSalariePrincipal?: 'Y' | 'N';
  etablissementDto?: { flagVvNonAutorise?: boolean };
  /** What the employer paid this year. */
  contributionsEntrepriseModel?: {
    montantNetInvesti: number;
    montantNetPercu: number;
    montantPrimesPer?: number;
    montantCotisationsObligatoires?: number;
  };
}

/** Loads the saver's employments where none are held, or anew when `reload` is true. */
export class SalarieContributionRequest {
  static readonly type = '[Salarie] Salarie contribution request';
  constructor(readonly reload = false) {}
}

interface SalarieStateModel {
  salarieDto?: SalarieDto[];
}

@State<SalarieStateModel>({ name: 'SalarieState', defaults: {} })
@Injectable()
export class SalarieState {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  @Selector() static salarieDto({ salarieDto }: SalarieStateModel) {
    return salarieDto;
  }

  @Action(SalarieContributionRequest)
  request(ctx: StateContext<SalarieStateModel>, { reload }: SalarieContributionRequest) {
    if (ctx.getState().salarieDto && !reload) return;
    return this.http
      .get<{ salarieDto: SalarieDto[] }>(`${this.api.url}/api/salaries`, { context: runsOn() })
      .pipe(tap(({ salarieDto }) => ctx.patchState({ salarieDto })));
  }

  @Action(GlobalReinit)
  globalReinit(ctx: StateContext<SalarieStateModel>) {
    ctx.setState({});
  }
}
