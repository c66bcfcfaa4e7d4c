import { inject, Injectable, Injector } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { firstValueFrom, timeout } from 'rxjs';
import { DemandesRequest } from '../demandes';
import { GetProjetsDivepRequest, NewDispositifRequest } from '../dispositifs';
import { type Changement } from '../envoi/envoi';
import { IndividuRequest } from '../individu';
import { OperationsChangees } from '../operation';
import { ToastService } from './toast.service';

/** The actions that load anew whatever a kind of change makes out of date. */
const PERIME: Record<Changement, () => object[]> = {
  /** An order was accepted or taken back, or nobody knows. */
  operation: () => [new IndividuRequest(true), new NewDispositifRequest(true), new OperationsChangees()],
  /** The saver's record, or a request. */
  dossier: () => [new IndividuRequest(true), new DemandesRequest()],
  /** How a plan is managed, or watched. */
  plans: () => [new NewDispositifRequest(true)],
  conseil: () => [new GetProjetsDivepRequest(true)],
};

/** Nobody waits longer to see a change. */
const PATIENCE = 10_000;

/** After a change, what shows it is loaded anew: `apresChangement.reload('operation')`. */
@Injectable({ providedIn: 'root' })
export class ApresChangement {
  private readonly store = inject(Store);
  private readonly injector = inject(Injector);
  private readonly toast = inject(ToastService);

  reload(changement: Changement, isAccepte = true): Promise<void> {
    return this.load(PERIME[changement](), isAccepte);
  }

  /**
   * Ends in any case: a change that was accepted does not fail because it can't be shown yet. One line says so then, and
   * loads it again.
   */
  async load(requests: readonly object[], isAccepte = true): Promise<void> {
    const load = async (request: object) => {
      const fin$ = this.store.dispatch(request).pipe(timeout(PATIENCE));
      return firstValueFrom(fin$, { defaultValue: undefined }).then(
        () => [],
        () => [request],
      );
    };
    const manquees = (await Promise.all(requests.map(load))).flat();
    if (!manquees.length || !isAccepte) return;
    const lexivo = this.injector.get(LexivoProvider);
    await this.toast.showLink(
      lexivo.translateText('ui.component.envoi.pas_a_jour'),
      { texte: lexivo.translateText('ui.button.actualiser'), open: () => this.load(manquees) },
      lexivo.translateText('ui.button.close'),
    );
  }
}
