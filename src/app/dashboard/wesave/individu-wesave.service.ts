import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, map, type Observable, of } from 'rxjs';
import { API_CONFIG, runsOn } from '@vek/calls';

interface Encours {
  aggregates?: { data?: { value: number }[] }[];
}

export interface ConsentementWesave {
  codeProduit: string;
  nomProduit: string;
  statut?: boolean;
}

/** The account-aggregation partner. */
@Injectable({ providedIn: 'root' })
export class IndividuWesaveService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** The saver's total with the partner; -1 when it is not known. */
  getEncour(): Observable<number> {
    return this.http.get<Encours | null>(`${this.api.url}/api/individu/wesave`).pipe(
      map((encours) => encours?.aggregates?.[0]?.data?.[0]?.value ?? -1),
      catchError(() => of(-1)),
    );
  }

  /** The window that waits for it stays open when its page is left. */
  getSsoToken() {
    return this.http.get<{ token: string }>(`${this.api.url}/api/individu/wesave/token`, { context: runsOn() });
  }

  getConsentementWesave() {
    return this.http.get<ConsentementWesave>(`${this.api.url}/api/individu/wesave/consentement`);
  }
}
