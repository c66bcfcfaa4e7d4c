import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, toList } from '@vek/calls';

/** A change of personal data that the account keeper has received. */
export interface Pco {
  id: string;
  /** Of a contact detail or a mandate "INTEG" or "A_INTEG"; a questionnaire has words of its own. */
  statut: string;
}

@Injectable({ providedIn: 'root' })
export class PcoService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getPco(typeActivite: string) {
    return this.http
      .get<{ listeIndividuPcoDto?: Pco[] }>(`${this.api.url}/api/pco`, { params: { typeActivite } })
      .pipe(toList('listeIndividuPcoDto'));
  }

  /** Cancels the change together with its service request. */
  cancelPco(idPco: string) {
    return this.http.delete(this.api.url + path`/api/pco/cancel/${idPco}`, {
      params: { cancelDemSrv: true, canalMaj: 'INTERNET' },
    });
  }
}
