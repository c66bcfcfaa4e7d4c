import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, runsOn, toList, withLists } from '@vek/services';
import { map, type Observable } from 'rxjs';
import { saufSiFait } from '../utils/sauf-si-fait';
import { type Demande } from './demandes.model';

@Injectable({ providedIn: 'root' })
export class DemandesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getDemandes() {
    return this.http.get<{ demandes?: Demande[] }>(`${this.api.url}/api/demandes`, { context: runsOn() }).pipe(
      toList('demandes'),
      map((demandes) => demandes.map((demande) => withLists(demande, 'activites'))),
    );
  }

  /** A request that is gone is cancelled. */
  cancelDemande(idDs: string): Observable<unknown> {
    const isAnnulee = () => this.getDemandes().pipe(map((demandes) => !demandes.some(({ id }) => id === idDs)));
    return this.http.delete(this.api.url + path`/api/demande/${idDs}`).pipe(saufSiFait(isAnnulee));
  }

  /** Gives a request the documents of an upload bundle. */
  attachLotUpload({ idDs, idLotUpload }: { idDs: string; idLotUpload: string }): Observable<unknown> {
    return this.http.put(this.api.url + path`/api/demande/${idDs}/attacherLotUpload`, null, {
      params: { idLotUpload },
    });
  }

  deletePjInDs(idOp: string, flagAttestationSimplifiee: boolean): Observable<unknown> {
    return this.http.delete(this.api.url + path`/api/demande/${idOp}/deletePj`, {
      params: { flagAttestationSimplifiee },
    });
  }

  /** A token for the request's own document. */
  getJeton(idDs: string) {
    return this.http.get<{ token: string }>(this.api.url + path`/api/demande/${idDs}/jetonDownload`);
  }

  postDateRetraite(
    change: { dateRetraite: string; idLotUpload?: string },
    codeEntreprise: string,
  ): Observable<unknown> {
    const { dateRetraite, idLotUpload = null } = change;
    const body = { dateRetraite, idLotUpload, equipeQRD: 'QRD FRANCE', canalDAFI: 'INTERNET', codeEntreprise };
    return this.http.post(`${this.api.url}/api/demande/dateRetraite`, body);
  }
}
