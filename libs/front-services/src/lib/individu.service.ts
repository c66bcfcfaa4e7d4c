import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { API_CONFIG } from './api-config';

export interface Cotisation {
  /** "VIG" for a contribution in force. */
  statutAffilie: string;
  montantCotisation: number | null;
}

export interface Abonnement {
  nomProduit: string;
  statut: string;
  libelleStatut: string;
  dateFinPeriode?: string;
  prestation?: { montantAbonnement: number };
}

export interface AbonnementParams {
  produitAbonnement: string;
  valeur: boolean;
  statut: string;
}

/** What the retirement simulator reads of the saver: contributions, and subscriptions to its paid services. */
@Injectable({ providedIn: 'root' })
export class IndividuService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getInfoCotisations() {
    return this.http
      .get<{ cotisations: Cotisation[] }>(`${this.api.url}/api/individu/infoCotisations`)
      .pipe(map(({ cotisations }) => cotisations));
  }

  getAbonnements() {
    return this.http.get<Abonnement[]>(`${this.api.url}/api/individu/abonnements`);
  }

  /** `securityParams` proves the change where it costs money. */
  updateAbonnement(abonnementParams: AbonnementParams, securityParams?: object): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/individu/abonnement`, { abonnementParams, securityParams });
  }

  putBiometrics(body: object): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/individu/biometrics`, body);
  }
}
