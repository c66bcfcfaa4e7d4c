import { HttpClient } from '@angular/common/http';
import { IndividuState } from '../individu/individu.state';
import { type Individu } from '../individu/individu.model';
import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { API_CONFIG, keepsNulls, removeNulls, runsOn, toList } from '@vek/calls';
import { map, tap } from 'rxjs';

/** The saver as an employee of one employer. */
export interface SalarieDto {
  idEntreprise: string;
  libelleEntreprise: string;
  statut: 'PRESENT' | 'SORTI' | 'RETRAITE';
  sousStatut?: string;
  /** "Y" for the main employer: ask `SalarieState.principal`. */
  flagSalariePrincipal?: 'Y' | 'N';
  /** Payments are open from that date. */
  dtAccessVV?: string;
  etablissementDto?: { flagVvNonAutorise?: boolean };
  /** Payments of the employer this year. */
  contributionsEntrepriseModel?: {
    montantNetInvesti: number;
    montantNetPercu: number;
    /** Shown also when it is 0, not when it is absent. */
    montantPrimesPer?: number;
    montantCotisationsObligatoires?: number;
  };
}

/** The saver has left that employer, or retired. */
export const isParti = ({ statut }: Pick<SalarieDto, 'statut'>) => statut === 'SORTI' || statut === 'RETRAITE';

/** Loads the saver's employments where none are held, or anew when `reload` is true. */
export class SalarieContributionRequest {
  static readonly type = '[Salarie] Salarie contribution request';
  constructor(readonly reload = false) {}
}

/** Contract premiums that are null are none yet, and shown; those that are absent don't exist for this saver. */
function toSalarie(salarie: SalarieDto): SalarieDto {
  const { contributionsEntrepriseModel: contributions } = salarie;
  if (contributions?.montantPrimesPer === null) contributions.montantPrimesPer = 0;
  removeNulls(salarie);
  return salarie;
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
  /** With the main employer. */
  @Selector([SalarieState.salarieDto, IndividuState.individu])
  static principal(emplois?: SalarieDto[], individu?: Individu) {
    return emplois?.find(({ idEntreprise }) => idEntreprise === individu?.idEntreprise);
  }

  @Action(SalarieContributionRequest)
  request(ctx: StateContext<SalarieStateModel>, { reload }: SalarieContributionRequest) {
    if (ctx.getState().salarieDto && !reload) return;
    return this.http
      .get<{ salarieDto?: SalarieDto[] }>(`${this.api.url}/api/salaries`, { context: keepsNulls(runsOn()) })
      .pipe(
        toList('salarieDto'),
        map((salaries) => salaries.map(toSalarie)),
        tap((salarieDto) => ctx.patchState({ salarieDto })),
      );
  }
}
