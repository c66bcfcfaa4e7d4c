import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, runsOn } from '@vek/services';
import { type Individu } from './individu.model';

@Injectable({ providedIn: 'root' })
export class IndividuService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getIndividu() {
    return this.http.get<Individu>(`${this.api.url}/api/individu`, { context: runsOn() });
  }
}
