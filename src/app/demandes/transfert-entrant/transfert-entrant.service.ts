import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, query, toList } from '@vek/calls';
import { type Observable } from 'rxjs';
import { type Demande } from '@app/core/demandes/demandes.model';
import { type Affiliation } from '../rente/rente.service';

/** Savings that the saver has asked to bring here. */
export interface TransfertEntrant {
  idDs: string;
  idIndividu: string;
  /** The code of its legal basis. */
  nature: string;
  statut: Demande['statut'];
  dateCreation: string;
}

@Injectable({ providedIn: 'root' })
export class TransfertEntrantService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getTransferts(): Observable<TransfertEntrant[]> {
    return this.http
      .get<{ demandesServices?: TransfertEntrant[] }>(`${this.api.url}/api/individu/transfert/demandes`)
      .pipe(toList('demandesServices'));
  }

  /** Into the saver's plans. */
  postTransfert(idSousMotif: string, idLotUpload?: string): Observable<unknown> {
    return this.http.post(
      this.api.url + path`/api/individu/transfert/${idSousMotif}`,
      {},
      { params: query({ idLotUpload }) },
    );
  }

  /** Into a retirement contract. */
  postTransfertContrat({ idContrat, numeroAffilieRetraite }: Affiliation, idLotUpload?: string): Observable<unknown> {
    return this.http.post(this.api.url + path`/api/individu/per/${idContrat}/${numeroAffilieRetraite}/transfert`, {
      idCasDeblocage: null,
      canal: 'INTERNET',
      idLotUpload: idLotUpload ?? null,
    });
  }
}
