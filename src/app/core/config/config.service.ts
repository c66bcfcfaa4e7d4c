import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { environment } from '@env';
import { API_CONFIG, needed, runsOn } from '@vek/calls';
import { finalize, map, type Observable, shareReplay } from 'rxjs';
import { type Config, type ConfigDto } from './config.model';

@Injectable({ providedIn: 'root' })
export class ConfigService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly pending = new Map<string, Observable<Config>>();

  /** Callers that ask while an answer is on its way share it. */
  getConfig(): Observable<Config> {
    const url = `${this.api.url}/public/configuration`;
    const config$ =
      this.pending.get(url) ??
      this.http.get<ConfigDto | null>(url, { context: runsOn() }).pipe(
        map((config) => ({ ...needed(config), appVersion: environment.appVersion })),
        finalize(() => this.pending.delete(url)),
        shareReplay(1),
      );
    this.pending.set(url, config$);
    return config$;
  }
}
