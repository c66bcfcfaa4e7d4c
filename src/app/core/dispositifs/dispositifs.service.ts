import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, query, runsOn, toList, withLists } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { getSommeConnue } from '../utils/money';
import { getCartes } from './cartes';
import {
  type Carte,
  type Dispositif,
  type HistoriquePositions,
  type PositionFonds,
  type ProjetDivep,
} from './dispositifs.model';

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

  getDispositifs(wanted: DispositifsQuery): Observable<Dispositif[]> {
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    return this.http
      .get<{ listPositionsSalarieDispositifsDto?: Dispositif[] }>(`${this.api.url}/api/individu/dispositifs`, {
        params: query({ ...wanted, flagUrlFicheFonds: true, codeLangueIso2 }),
        context: runsOn(),
      })
      .pipe(
        toList('listPositionsSalarieDispositifsDto'),
        map((dispositifs) => dispositifs.map(toDispositif)),
      );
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
      .pipe(map((answer) => withLists(answer, 'listegrapheHistoriqueMvDetailDto')));
  }

  getProjetsDivep() {
    return this.http
      .get<ProjetDivep[]>(`${this.api.url}/api/individu/projetsDivep`, { context: runsOn() })
      .pipe(toList());
  }
}

/** Funds as they are received, with their due dates and performances: none where the answer has none. */
export const toPositions = (positions: PositionFonds[]): PositionFonds[] =>
  positions.map((position) => ({
    ...withLists(position, 'positionSalarieFondsEchDto', 'performanceDtoList'),
    libelleFonds: position.libelleFonds || position.libelle || '',
    // "3", 3, or "0 - Non Communiqué".
    SRRI: Number.parseInt(String(position.SRRI), 10) || undefined,
  }));

function toDispositif(dispositif: Dispositif): Dispositif {
  const positions = toPositions(withLists(dispositif, 'positionsSalarieFondsDto').positionsSalarieFondsDto);
  // A plan that comes without its amount has that of its funds.
  const mtBrut = dispositif.mtBrut ?? getSommeConnue(positions.map((position) => position.mtBrut));
  return { ...dispositif, mtBrut, positionsSalarieFondsDto: positions };
}
