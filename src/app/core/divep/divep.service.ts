import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, runsOn, toList, withLists } from '@vek/calls';
import { catchError, map, type Observable, of, tap } from 'rxjs';
import { type CredentialOrSMSCode } from '../security/auth.model';
import { getSomme } from '../utils/money';
import {
  ANNEES_APRES,
  type DemandeRepartition,
  type FondsDetaille,
  type OrdreDivep,
  type PerformanceDivep,
  type Projection,
  type RepartitionCible,
  type Tarif,
} from './divep.model';

/** Of a projection. */
const NB_LIGNES = 5;
const MODES = ['INDISPONIBLE', 'GRATUIT', 'EXONERE', 'PAYANT'] as const;

/** An amount, or one of the modes; anything else says that nobody knows. */
export function toTarif(message?: string | null): Tarif {
  const tarif = Number(message);
  if (message?.trim() && !Number.isNaN(tarif)) return { modeTarification: 'PAYANT', tarif };
  return { modeTarification: MODES.find((mode) => mode === message) ?? 'INDISPONIBLE', tarif: 0 };
}

/** A projection has a value in each line for each month, from today to the target date at least. */
export const isEntiere = (serie: Projection['serie'], mois: number) =>
  serie.length >= NB_LIGNES &&
  serie.every(
    ({ data }) =>
      data?.length > mois && data.length === serie[0].data.length && data.every((valeur) => typeof valeur === 'number'),
  );

/** Robo-advice: what it proposes, what that could bring and cost, and the order. */
@Injectable({ providedIn: 'root' })
export class DivepService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** The saver looks at advice for a plan. */
  postAdmission(idDispositif: string): Observable<unknown> {
    return this.http.post(this.api.url + path`/api/individu/admissionDivEp/${idDispositif}`, null);
  }

  getTarif(idDispositif: string): Observable<Tarif> {
    return this.http
      .get<{ message?: string } | null>(
        this.api.url + path`/api/individu/tarifDivep/${idDispositif}/OI-RACH-ECRET-DIVEP`,
        { params: { type: 'dispositif' }, context: runsOn() },
      )
      .pipe(
        map((answer) => toTarif(answer?.message)),
        catchError(() => of(toTarif())),
      );
  }

  getRepartitionCible(demande: DemandeRepartition): Observable<RepartitionCible> {
    return this.http.post<RepartitionCible | null>(`${this.api.url}/api/individu/repartitionCible`, demande).pipe(
      map((answer) => withLists(needed(answer), 'repartitionCible')),
      tap(({ repartitionCible }) => {
        // All that is held would be sold, and only a part of it placed anew.
        const parts = repartitionCible.map(({ pourcentage }) => pourcentage);
        if (!getSomme(parts) || parts.some((part) => typeof part !== 'number')) throw new Error('Nothing is proposed');
      }),
    );
  }

  getFondsDetailles(ids: readonly string[]): Observable<FondsDetaille[]> {
    return this.http
      .get<FondsDetaille[]>(`${this.api.url}/api/fonds/repartitionDivEp`, { params: { listeId: ids.join(',') } })
      .pipe(
        toList(),
        map((fonds) => fonds.map((fond) => withLists(fond, 'repartitionFondsDivEp'))),
      );
  }

  /** Until some time after the target date, so many months away. One that has a hole is none. */
  getProjection(hypotheses: { rendement: number; volatilite: number }, montant: number, mois: number) {
    const { rendement, volatilite } = hypotheses;
    // The months stand in the last segment, not in a query.
    const fin = `${montant}&nbMois=${mois + ANNEES_APRES * 12}`;
    return this.http
      .get<Projection | null>(`${this.api.url}/api/individu/rendementDivep/${rendement}/${volatilite}/${fin}`)
      .pipe(
        toList('serie'),
        map((serie) => (isEntiere(serie, mois) ? serie : [])),
      );
  }

  getPerformances(idDispositif: string): Observable<PerformanceDivep[]> {
    return this.http
      .get<{ performanceDivepDispositifDtos?: PerformanceDivep[] }>(
        this.api.url + path`/api/individu/performanceDivep/${idDispositif}`,
        { params: { perfProjet: true } },
      )
      .pipe(toList('performanceDivepDispositifDtos'));
  }

  /** The yearly fee of the employer's accounts that the saver pays, in euros. */
  getFraisTenue(idInd: string, idEnt: string): Observable<number> {
    return this.http
      .post<{ mtFactureTTC?: number } | null>(`${this.api.url}/api/individu/ecretement/simulation`, { idInd, idEnt })
      .pipe(map((answer) => needed(answer?.mtFactureTTC)));
  }

  /** Ends the advice on a plan; the money stays where it is. */
  arreter(idDispositif: string): Observable<unknown> {
    return this.http.delete(this.api.url + path`/api/individu/dispositif/${idDispositif}/desabonnementDivEp`);
  }

  /** Answers the reference of the operation. */
  postProjet(ordre: OrdreDivep, proof: CredentialOrSMSCode): Observable<string> {
    return this.http
      .post<{ message?: string } | null>(`${this.api.url}/api/individu/divep`, { ...ordre, ...proof })
      .pipe(map((answer) => needed(answer?.message)));
  }
}
