import { Store } from '@ngxs/store';
import { forkJoin, type Observable, of } from 'rxjs';
import { DispositifsState } from '../dispositifs/dispositifs.state';
import { IndividuState } from '../individu/individu.state';
import { optionnel } from '../utils/optionnel';
import { GetEntrepriseRequest } from './entreprise.actions';

/**
 * The saver's employer, and those of the plans, once these are there: the list of employers leaves out the ones under which
 * nothing was held yet. One that does not answer leaves the others standing, unless it was `choisi`.
 */
export function loadEmployeurs(store: Store, choisi?: string): Observable<unknown> {
  const { idEntreprise = '' } = store.selectSnapshot(IndividuState.individu) ?? {};
  const plans = store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
  const ids = new Set([idEntreprise, ...plans.map((plan) => plan.idEntreprise)].filter(Boolean));
  const demandes = [...ids].map((id) => {
    const demande$ = store.dispatch(new GetEntrepriseRequest(id));
    return id === choisi ? demande$ : optionnel(demande$);
  });
  return demandes.length ? forkJoin(demandes) : of([]);
}
