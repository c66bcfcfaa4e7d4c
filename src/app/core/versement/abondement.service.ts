import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList, withLists } from '@vek/calls';
import { map, type Observable, timeout } from 'rxjs';
import { completer, getRepartition, getReste, getSomme, getSommeConnue } from '../utils/money';
import { PATIENCE } from '../utils/optionnel';
import {
  type DispositifsAbondables,
  type LigneAbondement,
  type OptimisationQuery,
  type SimulationAbondement,
  type SimulationQuery,
  type VersementPropose,
} from './abondement.model';
import { type ReglesAbondement } from './regles-abondement';

/** The employer's top-up of the saver's payments. */
@Injectable({ providedIn: 'root' })
export class AbondementService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** How payments of an origin into a plan are topped up. */
  getRegles(idEnt: string, idDispositif: string, oav: string, cadre = 'VV'): Observable<ReglesAbondement> {
    return this.http
      .get<ReglesAbondement | null>(this.api.url + path`/api/abondement/regles/${idEnt}/${idDispositif}/${oav}`, {
        params: query({ cadre: cadre === 'VV' ? undefined : cadre }),
      })
      .pipe(map((regles) => withLists(regles, 'listeAbondementGroupeFondsDto')));
  }

  /** The plans of an employer in which payments are topped up. */
  getDispositifsAbondables(idEnt: string): Observable<DispositifsAbondables> {
    return this.http
      .get<DispositifsAbondables | null>(this.api.url + path`/api/abondement/dispositifsAbondables/${idEnt}`)
      .pipe(map((answer) => withLists(answer, 'dispositifsAbondables')));
  }

  /** Received this year, plan by plan. */
  getLignes(idEnt: string): Observable<LigneAbondement[]> {
    return this.http
      .get<{ instructionsAbondement?: LigneAbondement[] }>(
        this.api.url + path`/api/individu/abondement/${idEnt}/details`,
      )
      .pipe(toList('instructionsAbondement'));
  }

  getAbondementPercu(idEnt: string): Observable<number> {
    return this.getLignes(idEnt).pipe(map((lignes) => getSomme(lignes.map(({ montantNet }) => montantNet))));
  }

  /**
   * The payments that still earn a top-up: none when all is used, `undefined` when no right to one is known. For a bonus,
   * `idOpeInd` names its operation.
   */
  getVersementsProposes(
    idEnt: string,
    wanted: OptimisationQuery,
    idOpeInd?: string,
  ): Observable<VersementPropose[] | undefined> {
    return this.http
      .post<{ versement?: VersementPropose[] } | null>(
        this.api.url + path`/api/abondement/optimisationVersement/${idEnt}`,
        wanted,
        { params: query({ idOpeInd: idOpeInd || undefined }) },
      )
      .pipe(map((answer) => answer?.versement));
  }

  /**
   * The top-up that a payment would earn. An answer that does not tell it, or not where all of it goes, has failed, and so has
   * one that keeps the saver waiting.
   */
  simuler(simulation: SimulationQuery): Observable<SimulationAbondement> {
    return this.http
      .post<{ data?: SimulationAbondement } | null>(`${this.api.url}/api/abondement/simulationAbondement`, simulation)
      .pipe(
        map((answer) => withLists(needed(answer?.data), 'listeAbondementSimulationDetails')),
        map(ajuster),
        timeout(PATIENCE),
      );
  }
}

/**
 * The total holds. What rounding leaves, a cent a line at most, goes to the largest; more than that is a missing part. Lines
 * that tell only what they earn before social levies share what is left after them.
 */
export function ajuster(simulation: SimulationAbondement): SimulationAbondement {
  const { mtAbondementBrut, mtAbondementNet, listeAbondementSimulationDetails: lignes } = simulation;
  const recus = lignes.map((ligne) => ligne.mtAbondementNet);
  const bruts = lignes.map((ligne) => ligne.mtAbondementBrut ?? 0);
  const nets = getSommeConnue(recus) === undefined ? getRepartition(mtAbondementNet, bruts) : recus;
  const ecart = getReste(needed(mtAbondementBrut) && needed(mtAbondementNet), nets);
  if (getSomme([Math.abs(ecart)]) > getSomme([lignes.length / 100])) throw new TypeError('A part is missing');
  const justes = completer(mtAbondementNet, nets);
  return {
    ...simulation,
    listeAbondementSimulationDetails: lignes.map((ligne, i) => ({ ...ligne, mtAbondementNet: justes[i] })),
  };
}
