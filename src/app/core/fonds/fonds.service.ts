import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList } from '@vek/calls';
import { map, type Observable, switchMap } from 'rxjs';
import { getJour, getLatest } from '../utils/dates';
import { type Fond, type FondVl, isQuotidien, type JoursEchange } from './fonds.model';

@Injectable({ providedIn: 'root' })
export class FondService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getFond(idFond: string) {
    return this.http.get<Fond | null>(this.api.url + path`/api/fonds/${idFond}`).pipe(map(needed));
  }

  getFondsVl(idsFonds: string[], annonce?: string) {
    const params = query({ listeId: idsFonds.join(','), dtAnnonce: annonce && getJour(annonce) });
    return this.http.get<FondVl[]>(`${this.api.url}/api/fonds/dateVl`, { params }).pipe(toList());
  }

  /** The days whose prices count when funds are sold for others: purchases follow once the sales are settled. */
  getJoursEchange(vendus: string[], achetes: string[]): Observable<JoursEchange> {
    return this.getFondsVl(vendus).pipe(
      switchMap((ventes) => {
        const denouement = getLatest(ventes.map(({ dateDenouement }) => dateDenouement));
        return this.getFondsVl(achetes, denouement).pipe(
          map((achats) => ({ ventes: toJours(ventes), achats: toJours(achats) })),
        );
      }),
    );
  }
}

const toJours = (fonds: readonly FondVl[]) =>
  new Map(
    fonds.map(({ fondsDto: { id, periodiciteVl }, dateProchaineVL: jour, dateDenouement: denouement }) => [
      String(id),
      isQuotidien(periodiciteVl) ? { jour } : { jour, denouement },
    ]),
  );
