import { HttpClient, type HttpContext } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, type Logo, needed, path, query, runsOn, toList, withLists } from '@vek/calls';
import { map } from 'rxjs';
import { toPositions } from '../dispositifs/plan';
import { type DispositifsEntreprise, type Entreprise } from './entreprise.model';

/** Which of the employer's plans are asked for, and how they are told. */
export type Parametres = Record<string, string | number | boolean | undefined>;

@Injectable({ providedIn: 'root' })
export class EntrepriseService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getEntreprise(idEnt: string) {
    return this.http
      .get<Entreprise | null>(this.api.url + path`/api/entreprise/${idEnt}`, { context: runsOn() })
      .pipe(map(needed), map(withDroits));
  }

  getAllEntreprise() {
    return this.http
      .get<{ entreprises?: Entreprise[] }>(`${this.api.url}/api/individu/entreprises`, { context: runsOn() })
      .pipe(
        toList('entreprises'),
        map((entreprises) => entreprises.map(withDroits)),
      );
  }

  getDispositifs(idEnt: string, parameters: Parametres = {}, context?: HttpContext) {
    return this.http
      .get<DispositifsEntreprise | null>(this.api.url + path`/api/entreprise/${idEnt}/dispositifs`, {
        params: query(parameters),
        context,
      })
      .pipe(
        toList('dispositifs'),
        map((dispositifs): DispositifsEntreprise => ({
          dispositifs: dispositifs.map((dispositif) => ({
            ...dispositif,
            fondsAutorises: toPositions(withLists(dispositif, 'fondsAutorises').fondsAutorises),
          })),
        })),
      );
  }

  /** The funds that the employer has, held or not: in one of its plans, or in all, also closed ones. */
  getFondsOfferts(idEnt: string, code?: string, parameters: Parametres = {}, context?: HttpContext) {
    return this.getDispositifs(idEnt, parameters, context).pipe(
      map(({ dispositifs }) => dispositifs.filter((plan) => !code || plan.codeDispositifMetier === code)),
      map((plans) => plans.flatMap(({ fondsAutorises }) => fondsAutorises)),
    );
  }

  getLogoEntreprise(idEnt: string) {
    return this.http.get<Logo>(this.api.url + path`/api/entreprise/${idEnt}/logo`, { context: runsOn() });
  }
}

/** An employer that opens and hides nothing may come without its rights. */
const withDroits = (entreprise: Entreprise): Entreprise => ({
  ...entreprise,
  habilitationEntreprise: entreprise.habilitationEntreprise ?? {},
});
