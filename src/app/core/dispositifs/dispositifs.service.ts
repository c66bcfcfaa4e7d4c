import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, query, runsOn, toList, withLists } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { getCartes } from './cartes';
import {
  type Carte,
  type Dispositif,
  type HistoriquePositions,
  type Plan,
  type ProjetDivep,
} from './dispositifs.model';
import { toPlans } from './plan';

interface DispositifsQuery {
  idEnt?: string;
  idEntDivEp?: string;
  /** A day, as yyyy-MM-dd: the plans as they were. */
  date?: string;
}

@Injectable({ providedIn: 'root' })
export class DispositifsService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);

  getDispositifs(wanted: DispositifsQuery): Observable<Plan[]> {
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    return this.http
      .get<{ listPositionsSalarieDispositifsDto?: Dispositif[] }>(`${this.api.url}/api/individu/dispositifs`, {
        params: query({ ...wanted, flagUrlFicheFonds: true, codeLangueIso2 }),
        context: runsOn(),
      })
      .pipe(toList('listPositionsSalarieDispositifsDto'), map(toPlans));
  }

  /** The cards as they were at a date. */
  getCartesByDate(wanted: DispositifsQuery): Observable<Carte[]> {
    return this.getDispositifs(wanted).pipe(map((dispositifs) => getCartes(dispositifs)));
  }

  getHistoriquePositionsParDispositif(ids: string[], duree: number) {
    return this.http
      .get<HistoriquePositions | null>(`${this.api.url}/api/individu/dispositifs/historique`, {
        params: { ids: ids.join(','), duree },
      })
      .pipe(
        map((answer) => withLists(answer, 'listegrapheHistoriqueMvDetailDto')),
        map(({ listegrapheHistoriqueMvDetailDto: points, ...historique }) => ({
          ...historique,
          listegrapheHistoriqueMvDetailDto: points.filter(({ montant }) => montant !== undefined),
        })),
      );
  }

  getProjetsDivep() {
    return this.http
      .get<ProjetDivep[]>(`${this.api.url}/api/individu/projetsDivep`, { context: runsOn() })
      .pipe(toList());
  }
}
