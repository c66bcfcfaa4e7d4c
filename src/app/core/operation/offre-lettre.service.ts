import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { map, type Observable, of, switchMap } from 'rxjs';
import { EntrepriseService } from '../entreprise/entreprise.service';
import { type JoursEchange } from '../fonds/fonds.model';
import { FondService } from '../fonds/fonds.service';
import { getJour } from '../utils/dates';
import { getGenre } from './genres';
import { getJourDepart } from './lettres';
import { type Operation } from './operation.model';
import { getParametresPlans, type OffreLettre } from './sans-choix';

/** What a letter leaves to ask for: where a bonus goes without a choice, and on which days its money moves. */
@Injectable({ providedIn: 'root' })
export class OffreLettreService {
  private readonly store = inject(Store);
  private readonly entreprises = inject(EntrepriseService);
  private readonly fonds = inject(FondService);

  /** `vendus`: the funds that are sold first. */
  getJours(
    operation: Operation,
    offerts: readonly { idFonds?: string }[],
    vendus: string[] = [],
  ): Observable<JoursEchange | undefined> {
    const achetes = Object.fromEntries(offerts.flatMap(({ idFonds }) => (idFonds ? [[idFonds, [idFonds]]] : [])));
    const depart = getJourDepart(operation);
    return this.fonds.getJoursEchange(vendus, achetes, depart && getJour(depart));
  }

  /** What tells where a bonus goes without a choice, and whether days that the employer adds are lost. Other letters tell all. */
  getOffre(operation: Operation): Observable<OffreLettre> {
    if (getGenre(operation).lettre !== 'prime' && !operation.cetNbJoursTransferablesAbd) return of({ dispositifs: [] });
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    return this.entreprises.getDispositifs(operation.idEnt, { codeLangueIso2, ...getParametresPlans(operation) }).pipe(
      switchMap(({ dispositifs }) =>
        this.getJours(
          operation,
          dispositifs.flatMap(({ fondsAutorises }) => fondsAutorises),
        ).pipe(map((jours) => ({ dispositifs, jours: jours?.achats }))),
      ),
    );
  }
}
