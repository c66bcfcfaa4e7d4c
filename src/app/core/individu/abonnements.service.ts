import { HttpClient, type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, type Observable, of, throwError } from 'rxjs';
import { API_CONFIG, toList } from '@vek/calls';

export interface Cotisation {
  /** "VIG" for a contribution in force. */
  statutAffilie: string;
  montantCotisation?: number;
}

export interface Abonnement {
  nomProduit: 'ABONNEMENT-BRI-ANALYSE' | 'ABONNEMENT-BRI-VERIFICATION';
  /** Absent while it is on offer; true while it can be used. */
  statut?: boolean;
  libelleStatut?: 'ABONNE' | 'REJETE' | 'DESABONNE';
  dateFinPeriode?: string;
  prestation?: { montantAbonnement: number };
}

export interface AbonnementParams {
  produitAbonnement: Abonnement['nomProduit'];
  valeur: boolean;
  statut: 'ABONNE' | 'DESABONNE';
}

/** Contributions, and subscriptions to the paid services of the retirement simulator. */
@Injectable({ providedIn: 'root' })
export class AbonnementsService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** 412 says that there are none. */
  getInfoCotisations(): Observable<Cotisation[]> {
    return this.http.get<{ cotisations?: Cotisation[] }>(`${this.api.url}/api/individu/infoCotisations`).pipe(
      toList('cotisations'),
      catchError((failure: HttpErrorResponse) => (failure.status === 412 ? of([]) : throwError(() => failure))),
    );
  }

  getAbonnements() {
    return this.http.get<Abonnement[]>(`${this.api.url}/api/individu/abonnements`).pipe(toList());
  }

  /** `securityParams` proves the change where it costs money. */
  updateAbonnement(abonnementParams: AbonnementParams, securityParams?: object): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/individu/abonnement`, { abonnementParams, securityParams });
  }
}
