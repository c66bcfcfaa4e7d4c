import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { API_CONFIG, needed, runsOn, toList } from '@vek/calls';
import { tap } from 'rxjs';

export interface Pays {
  /** In capitals, without accents: the value of a postal address. `codeIso3` finds the name that is shown. */
  country: string;
  codeIso3: string;
  indicatifTelephone?: string;
}

/** Loads the countries that have a telephone prefix, once. */
export class GetPaysRequest {
  static readonly type = '[Pays] Get Pays Request';
}

interface PaysStateModel {
  pays: Pays[];
}

@State<PaysStateModel>({ name: 'PaysState', defaults: { pays: [] } })
@Injectable()
export class PaysState {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  @Selector() static listPays({ pays }: PaysStateModel) {
    return pays;
  }

  @Action(GetPaysRequest)
  getPays(ctx: StateContext<PaysStateModel>) {
    if (ctx.getState().pays.length) return;
    return this.http.get<Pays[]>(`${this.api.url}/public/pays`, { context: runsOn() }).pipe(
      toList(),
      tap((liste) => {
        const pays = liste.filter(({ indicatifTelephone }) => indicatifTelephone);
        needed(pays[0]);
        ctx.patchState({ pays });
      }),
    );
  }
}
