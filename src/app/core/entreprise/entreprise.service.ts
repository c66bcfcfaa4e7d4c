import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, type Logo, path, query, runsOn } from '@vek/services';
import { map } from 'rxjs';
import { type Parametres } from './entreprise.actions';
import { type DispositifsEntreprise, type Entreprise } from './entreprise.model';

@Injectable({ providedIn: 'root' })
export class EntrepriseService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getEntreprise(idEnt: string, parameters: Parametres = {}) {
    return this.http.get<Entreprise>(this.api.url + path`/api/entreprise/${idEnt}`, {
      params: query(parameters),
      context: runsOn(),
    });
  }

  getAllEntreprise() {
    return this.http
      .get<{ entreprises: Entreprise[] }>(`${this.api.url}/api/individu/entreprises`, { context: runsOn() })
      .pipe(map(({ entreprises }) => entreprises));
  }

  getDispositifs(idEnt: string, parameters: Parametres = {}) {
    return this.http.get<DispositifsEntreprise>(this.api.url + path`/api/entreprise/${idEnt}/dispositifs`, {
      params: query(parameters),
    });
  }

  getLogoEntreprise(idEnt: string) {
    return this.http.get<Logo>(this.api.url + path`/api/entreprise/${idEnt}/logo`);
  }
}
