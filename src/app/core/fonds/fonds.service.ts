import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList } from '@vek/calls';
import { map, type Observable, of, switchMap } from 'rxjs';
import { getJour, getLatest } from '../utils/dates';
import { optionnel } from '../utils/optionnel';
import { type Fond, type FondVl, isQuotidien, type JoursEchange, type JourPrix } from './fonds.model';

@Injectable({ providedIn: 'root' })
export class FondService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getFond(idFond: string) {
    return this.http.get<Fond | null>(this.api.url + path`/api/fonds/${idFond}`).pipe(map(needed));
  }

  getFondsVl(idsFonds: string[], annonce?: string): Observable<FondVl[]> {
    if (!idsFonds.length) return of([]);
    const params = query({ listeId: idsFonds.join(','), dtAnnonce: annonce && getJour(annonce) });
    return this.http.get<FondVl[]>(`${this.api.url}/api/fonds/dateVl`, { params }).pipe(toList());
  }

  /**
   * The days whose prices count when funds are sold for others: purchases follow once all sales are settled. `achetes`: each
   * fund by its id; a piloted plan by its own, with all its funds, of which the last counts. `annonce`: the day from which it
   * is done, unless that is today. Undefined where nobody tells.
   */
  getJoursEchange(
    vendus: string[],
    achetes: Readonly<Record<string, readonly string[]>>,
    annonce?: string,
  ): Observable<JoursEchange | undefined> {
    const jours$ = this.getFondsVl(vendus, annonce).pipe(
      switchMap((lues) => {
        const ventes = toJours(lues);
        const denouements = vendus.map((id) => lues.find(({ fondsDto }) => String(fondsDto.id) === id)?.dateDenouement);
        // Nobody knows when an employer pays back what was lent to it.
        if (!denouements.every(Boolean)) return of({ ventes, achats: new Map<string, JourPrix>() });
        const reglement = getLatest(denouements);
        return this.getFondsVl([...new Set(Object.values(achetes).flat())], reglement ?? annonce).pipe(
          map((achats) => ({ ventes, reglement, achats: getDerniers(achetes, toJours(achats)) })),
        );
      }),
    );
    return optionnel(jours$);
  }
}

function getDerniers(achetes: Readonly<Record<string, readonly string[]>>, jours: ReadonlyMap<string, JourPrix>) {
  const derniers = Object.entries(achetes).map(([cle, ids]) => {
    const siens = ids.map((id) => jours.get(id) ?? {});
    const dernier = siens.every(({ jour }) => jour) ? getLatest(siens.map(({ jour }) => jour)) : undefined;
    return [cle, siens.find(({ jour }) => jour === dernier) ?? {}] as const;
  });
  return new Map<string, JourPrix>(derniers);
}

const toJours = (fonds: readonly FondVl[]) =>
  new Map(
    fonds.map(({ fondsDto: { id, periodiciteVl }, dateProchaineVL: jour, dateDenouement: denouement }) => [
      String(id),
      isQuotidien(periodiciteVl) ? { jour } : { jour, denouement },
    ]),
  );
