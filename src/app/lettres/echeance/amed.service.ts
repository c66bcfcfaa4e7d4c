import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map } from 'rxjs';
import { API_CONFIG, path } from '@vek/calls';

export interface ChoixEcheanceLegale {
  /** Shares in percent, with two decimals. */
  instructions: { idInstruction: string; pourcentage: number }[];
  pourcentageDefaut: number;
}

/** Calls about savings that reach their legal maturity. */
@Injectable({ providedIn: 'root' })
export class AmedService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** Answers the summary of the recorded operation. The body also holds the proof of the saver's identity. */
  validateAmed(idOpInd: string, body: ChoixEcheanceLegale) {
    const address = this.api.url + path`/api/operation/echeanceLegale/${idOpInd}`;
    return this.http
      .post<{ data: unknown }>(address, body, { params: { valeurExterne: false } })
      .pipe(map(({ data }) => data));
  }
}
