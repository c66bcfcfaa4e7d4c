import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, query } from '@vek/calls';
import { map } from 'rxjs';

/** The meaning of `valeur`, `low` and `high` depends on the list. */
export interface Valeur {
  /** The code that calls take. */
  nom: string;
  valeur?: string;
  low?: string;
  high?: string;
  orderBy?: number;
}

/** The back end's lists of values. */
@Injectable({ providedIn: 'root' })
export class ParametreService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getListByType({ type, ...parameters }: { type: string; [name: string]: string | number }) {
    return this.http
      .get<{ data?: { listeValeursDto?: Valeur[] } } | null>(this.api.url + path`/api/parametre/listeValeurs/${type}`, {
        params: query(parameters),
      })
      .pipe(map((answer) => answer?.data?.listeValeursDto?.filter(({ nom }) => nom) ?? null));
  }
}
