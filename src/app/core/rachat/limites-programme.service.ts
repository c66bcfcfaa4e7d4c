import { computed, inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { type Observable } from 'rxjs';
import { getNombre, OrganisationRequest, OrganisationState } from '../organisation';
import { type LimitesProgramme } from './echeancier';

const PARAMETRES = ['MONTANT-MIN-RACHAT-PROG', 'DUREE-MIN-RACHAT-PROG', 'DUREE-MAX-RACHAT-PROG'] as const;

/** What the account keeper asks of regular withdrawals. */
@Injectable({ providedIn: 'root' })
export class LimitesProgrammeService {
  private readonly store = inject(Store);
  private readonly parametres = PARAMETRES.map((nom) => this.store.selectSignal(OrganisationState.getParamOrga(nom)));

  load(): Observable<unknown> {
    return this.store.dispatch(new OrganisationRequest(...PARAMETRES));
  }

  readonly limites = computed<LimitesProgramme | undefined>(() => {
    const [montantMin, echeancesMin, anneesMax] = this.parametres.map((parametre) => getNombre(parametre()));
    return montantMin && echeancesMin && anneesMax ? { montantMin, echeancesMin, anneesMax } : undefined;
  });
}
