import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { DemandesRequest } from '../demandes';
import { GetProjetsDivepRequest, NewDispositifRequest } from '../dispositifs';
import { type Changement } from '../envoi/envoi';
import { IndividuRequest } from '../individu';
import { OperationsChangees } from '../operation';

/** What each kind of change makes out of date. */
const PERIME: Record<Changement, () => object[]> = {
  /** An order was accepted or taken back, or nobody knows. */
  operation: () => [
    new IndividuRequest(true),
    new NewDispositifRequest(true),
    new DemandesRequest(),
    new OperationsChangees(),
  ],
  /** The saver's record, or a request. */
  dossier: () => [new IndividuRequest(true), new DemandesRequest()],
  /** How a plan is managed, or watched. */
  plans: () => [new NewDispositifRequest(true)],
  conseil: () => [new GetProjetsDivepRequest(true)],
};

/**
 * After a change, what shows it is loaded anew: `apresChangement.recharger('operation')`. It runs on by itself: a change
 * that was accepted does not fail because its consequences can't be shown yet.
 */
@Injectable({ providedIn: 'root' })
export class ApresChangement {
  private readonly store = inject(Store);

  recharger(...changements: Changement[]) {
    for (const request of changements.flatMap((changement) => PERIME[changement]())) {
      this.store.dispatch(request).subscribe({ error: () => undefined });
    }
  }
}
