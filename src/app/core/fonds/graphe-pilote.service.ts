import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, query, withLists } from '@vek/calls';
import { map } from 'rxjs';
import { type GrillePilotage, type GrillesPer, type OptionsPilotage } from './graphe-pilote.model';

@Injectable({ providedIn: 'root' })
export class GraphePiloteService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** Without a profile the grid is the saver's own, whatever the horizon. */
  getGraphPilote(idDispositif: string, profil?: string, dateHorizon?: string) {
    return this.http
      .get<GrillePilotage | null>(this.api.url + path`/api/individu/graphPilote/${idDispositif}`, {
        params: profil ? query({ profil, dateHorizon }) : {},
      })
      .pipe(map((grille) => grille && withLists(grille, 'series', 'dates')));
  }

  getGraphPilotePer({ id, numAffilie }: { id: string; numAffilie: string }) {
    return this.http
      .get<GrillesPer | null>(this.api.url + path`/api/individu/per/${id}/${numAffilie}/compartiments`)
      .pipe(map((answer) => withLists(answer, 'compartiments')));
  }

  putOptionsPilotage(idDispositif: string, options: OptionsPilotage) {
    return this.http.put(this.api.url + path`/api/individu/optionsPilotage/dispositif/${idDispositif}`, options);
  }
}
