import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList } from '@vek/services';
import { map } from 'rxjs';
import { type Fond, type FondVl } from './fonds.model';

@Injectable({ providedIn: 'root' })
export class FondService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getFond(idFond: string) {
    return this.http.get<Fond | null>(this.api.url + path`/api/fonds/${idFond}`).pipe(map(needed));
  }

  getFondsVl(idsFonds: string[], dtAnnonce?: string) {
    return this.http
      .get<FondVl[]>(`${this.api.url}/api/fonds/dateVl`, { params: query({ listeId: idsFonds.join(','), dtAnnonce }) })
      .pipe(toList());
  }
}
