import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, runsOn } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { type ContratPer } from '@app/core/individu/individu.model';

/** Answers that decide which documents an annuity takes. */
export interface CriteresRente {
  flagReversion: boolean;
  /** The saver pays taxes abroad. */
  flagResFisc: boolean;
  /** The saver is insured with the fund of the French abroad. */
  flagAdherentCfe: boolean;
}

export interface DemandeRente extends CriteresRente {
  commentaire: string;
  /** Code of the frequency; empty where it is not asked for. */
  periodicite: string;
  canal: 'INTERNET';
  idLotUpload: string | null;
}

export type Affiliation = Pick<ContratPer, 'idContrat' | 'numeroAffilieRetraite'>;

/** Asks for a retirement contract to be paid out as an income for life. */
@Injectable({ providedIn: 'root' })
export class RenteService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** The legal basis of the request, which says what papers it takes. */
  getSousType(contrat: Affiliation, reponses: CriteresRente): Observable<string> {
    const { flagAdherentCfe, flagResFisc, flagReversion } = reponses;
    return this.http
      .get<{ sousType: string }>(this.url(contrat, 'soustyperente'), {
        params: { flagAdherentCfe, flagResFisc, flagReversion },
        context: runsOn(),
      })
      .pipe(map(({ sousType }) => sousType));
  }

  postRente(contrat: Affiliation, demande: DemandeRente): Observable<unknown> {
    return this.http.post(this.url(contrat, 'rente'), demande);
  }

  private url({ idContrat, numeroAffilieRetraite }: Affiliation, call: string) {
    return `${this.api.url}${path`/api/individu/per/${idContrat}/${numeroAffilieRetraite}`}/${call}`;
  }
}
