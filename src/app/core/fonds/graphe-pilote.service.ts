import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, withLists } from '@vek/calls';
import { map, type Observable, of } from 'rxjs';
import { type Plan } from '../dispositifs/dispositifs.model';
import { getTypePlan } from '../dispositifs/types';
import { toDateQuery } from '../utils/dates';
import { type GrillePilotage, type GrillesPer, type OptionsPilotage, type Pilotage } from './graphe-pilote.model';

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

  /** Plans of some types get it from the retirement contract, compartment by compartment. */
  getPilotage(plan: Plan): Observable<Pilotage> {
    const { idDispositif, idContratPER = '', numeroAffilieRetraite = '', codePocheEpargneRetraite } = plan;
    if (!getTypePlan(plan.typeDispositif).isGrilleContrat) {
      const { profilDeRisque, dateHorizonPlacement = '' } = plan.profilePilotageDto ?? {};
      return this.getGraphPilote(idDispositif, profilDeRisque, toDateQuery(dateHorizonPlacement)).pipe(
        map((grille) => ({ grille: grille ?? undefined })),
      );
    }
    if (!codePocheEpargneRetraite) return of({ profil: plan.profilePilotageDto?.profilDeRisque });
    const address = path`/api/individu/per/${idContratPER}/${numeroAffilieRetraite}/compartiments`;
    return this.http.get<GrillesPer | null>(this.api.url + address).pipe(
      map((answer) => withLists(answer, 'compartiments').compartiments),
      map((tous) => needed(tous.find(({ codeCompartiment }) => codeCompartiment === codePocheEpargneRetraite))),
      map((compartiment) => ({
        grille: needed(compartiment.arbitrageHorizon),
        profil: compartiment.libelleProfilInvestissement,
        gestion: compartiment.libelleInvestisssement,
      })),
    );
  }

  putOptionsPilotage(idDispositif: string, options: OptionsPilotage) {
    return this.http.put(this.api.url + path`/api/individu/optionsPilotage/dispositif/${idDispositif}`, options);
  }
}
