import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, query } from '@vek/services';
import { map, type Observable } from 'rxjs';
import { getSomme } from '../utils/money';
import { type ReglesAbondement } from './regles';

interface Abondement {
  instructionsAbondement?: { montantBrut: number }[];
}

interface Optimisation {
  versement: { mtVersement: number }[];
}

/** What the employer adds to the saver's payments. */
@Injectable({ providedIn: 'root' })
export class AbondementService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** How payments of an origin into a plan are topped up. */
  getRegles(idEnt: string, idDispositif: string, oav: string, cadre = 'VV'): Observable<ReglesAbondement> {
    return this.http.get<ReglesAbondement>(
      this.api.url + path`/api/abondement/regles/${idEnt}/${idDispositif}/${oav}`,
      {
        params: query({ cadre: cadre === 'VV' ? undefined : cadre }),
      },
    );
  }

  /** Received this year. */
  getAbondementPercu(idEnt: string): Observable<number> {
    return this.http
      .get<Abondement>(this.api.url + path`/api/individu/abondement/${idEnt}/details`)
      .pipe(map(({ instructionsAbondement = [] }) => getSomme(instructionsAbondement.map((i) => i.montantBrut))));
  }

  /** Still to be had this year. */
  getAbondementRestant(idEnt: string): Observable<number> {
    const parameters = { oav: 'VV', flagAbondementConsomme: true, niveau: 'Dispositif', cadre: 'NORMAL' };
    return this.http
      .post<Optimisation>(this.api.url + path`/api/abondement/optimisationVersement/${idEnt}`, parameters)
      .pipe(map(({ versement }) => getSomme(versement.map(({ mtVersement }) => mtVersement))));
  }
}
