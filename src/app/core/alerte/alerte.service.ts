import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, query, toList } from '@vek/services';
import { type Observable } from 'rxjs';
import { type Alerte, type AlerteFonds } from './alerte.model';

@Injectable({ providedIn: 'root' })
export class AlerteService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getAlerte(langue: string, categories: string[], codes: string[]) {
    return this.list('/api/alertes', { langue, categories: categories.join(','), codes: codes.join(',') });
  }

  getAlerteAcquittable(lang: string) {
    return this.list('/api/alertes/acquittables', { lang });
  }

  acquitteAlerte(id: string): Observable<unknown> {
    return this.http.put(this.api.url + path`/api/alertes/acquittables/${id}`, null);
  }

  eteindreAlerte(ids: string[]): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/alertes/eteindre`, { ids });
  }

  getAlertesFonds(idFonds: string) {
    const params = { statut: 'EN_COURS' };
    return this.http.get<AlerteFonds[]>(this.api.url + path`/api/fonds/${idFonds}/alertes`, { params }).pipe(toList());
  }
  postAlerteFonds(alerte: AlerteFonds): Observable<unknown> {
    return this.http.post(this.api.url + path`/api/fonds/${alerte.idFonds}/alertes`, alerte);
  }
  putAlerteFonds(id: string, alerte: AlerteFonds): Observable<unknown> {
    return this.http.put(this.api.url + path`/api/fonds/${alerte.idFonds}/alertes/${id}`, alerte);
  }
  deleteAlerteFond(idFonds: string, id: string): Observable<unknown> {
    return this.http.delete(this.api.url + path`/api/fonds/${idFonds}/alertes/${id}`);
  }

  private list(address: string, params: Record<string, string>) {
    return this.http
      .get<{ alertes?: Alerte[] }>(this.api.url + address, { params: query(params) })
      .pipe(toList('alertes'));
  }
}
