import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, query, toList, withLists } from '@vek/calls';
import { map } from 'rxjs';
import { type BaseJuridique } from './juridique.model';

type Parametres = Record<string, string | number | boolean>;
const TOUS = { limit: -1, offset: -1 };

@Injectable({ providedIn: 'root' })
export class JuridiqueService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getReferentiels(parameters: Parametres = {}) {
    return this.getList('referentiels', { ...TOUS, ...parameters });
  }

  getCasDeblocages() {
    return this.getList('deblocages', { flagUpload: true, ...TOUS });
  }

  private getList(name: string, parameters: Parametres) {
    return this.http
      .get<{ listBaseJuridique?: BaseJuridique[] }>(`${this.api.url}/api/juridique/${name}`, {
        params: query(parameters),
      })
      .pipe(
        toList('listBaseJuridique'),
        map((bases) => bases.map(toBase)),
      );
  }
}

const toBase = (base: BaseJuridique): BaseJuridique => ({
  ...base,
  listePacks: withLists(base, 'listePacks').listePacks.map((pack) => withLists(pack, 'listePiecesJointes')),
});
