import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { map, type Observable } from 'rxjs';
import { optionnels } from '../utils/optionnel';
import { IndividuRequest } from '../individu/individu.actions';
import { IndividuState } from '../individu/individu.state';
import { OrganisationRequest } from './organisation.actions';
import { isOuvert, OrganisationEnum } from './organisation.model';
import { OrganisationState } from './organisation.state';

/** Features that the account keeper opens. */
@Injectable({ providedIn: 'root' })
export class ActivationsService {
  private readonly store = inject(Store);

  /** Whether a feature for savers with a retirement plan is open. Where that can't be known it is, and its page tells. */
  forRetraite(code: OrganisationEnum): Observable<boolean> {
    return optionnels([
      this.store.dispatch(new OrganisationRequest(code)),
      this.store.dispatch(new IndividuRequest()),
    ]).pipe(
      map(() => {
        const isRetraite = this.store.selectSnapshot(IndividuState.individu)?.estIndividuPER === true;
        return isRetraite && isOuvert(this.store.selectSnapshot(OrganisationState.getParamOrga(code)));
      }),
    );
  }

  /** Savings can be brought in by whoever holds a plan; into a contract alone, where the account keeper opened it. */
  forTransfertEntrant(): Observable<boolean> {
    return this.forRetraite(OrganisationEnum.ACTIVATION_TRANSFERT_PER).pipe(
      map((isOuvert) => isOuvert || !this.store.selectSnapshot(IndividuState.isMono83)),
    );
  }
}
