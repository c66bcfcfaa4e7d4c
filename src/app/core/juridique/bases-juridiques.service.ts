import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { defer, map, type Observable, of } from 'rxjs';
import { ReferentielRequest } from './juridique.actions';
import { type BaseJuridique } from './juridique.model';
import { JuridiqueState } from './juridique.state';

/** Which papers prove a request. */
@Injectable({ providedIn: 'root' })
export class BasesJuridiquesService {
  private readonly store = inject(Store);

  /** Of the first code that has one. Asked for anew when none has; fails when none has then. */
  trouver(...codes: string[]): Observable<BaseJuridique> {
    const lire = () => {
      const bases = this.store.selectSnapshot(JuridiqueState.referentiels);
      return codes.flatMap((code) => bases.filter(({ codeSousMotif }) => codeSousMotif === code)).at(0);
    };
    return defer(() => {
      const base = lire();
      if (base) return of(base);
      return this.store.dispatch(new ReferentielRequest(true)).pipe(
        map(() => {
          const nouvelle = lire();
          if (!nouvelle) throw new Error(`No legal basis for ${codes.join(', ')}`);
          return nouvelle;
        }),
      );
    });
  }
}
