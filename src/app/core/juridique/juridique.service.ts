import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, query, toList, withLists } from '@vek/services';
import { map, type Observable, of } from 'rxjs';
import { type ContratPer } from '../individu/individu.model';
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

  getCasDeblocages(parameters: Parametres = {}) {
    return this.getList('deblocages', { flagUpload: true, ...TOUS, ...parameters });
  }

  /** The cases in which a retirement contract is released early: none where the law that it is under is not known. */
  getCasContrat({
    flagDeployePacte,
    idEntreprise,
  }: Pick<ContratPer, 'flagDeployePacte' | 'idEntreprise'>): Observable<BaseJuridique[]> {
    if (flagDeployePacte === undefined) return of([]);
    const wanted = { contratFlagDeployePacte: flagDeployePacte, idEnt: idEntreprise, typeMotif: 'motif NC' };
    const isOffert = ({ motifArt83, motifArt83PER, typeMotif }: BaseJuridique) =>
      !!(flagDeployePacte ? motifArt83PER : motifArt83) && typeMotif !== 'Liquidation assurance';
    return this.getList('referentiels', wanted).pipe(map((cas) => cas.filter(isOffert)));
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
