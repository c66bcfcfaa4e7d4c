import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable, signal } from '@angular/core';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { SimulateurRetraiteService } from './simulateur-retraite.service';
import { firstValueFrom } from 'rxjs';
import { ANALYSE } from './regles';

/**
 * The bill of the analysis that the saver ordered on this device. It leaves once, whatever fails around it: until then
 * the device remembers that it is due, also when the tab was closed.
 */
@Injectable()
export class FactureAnalyse {
  private readonly store = inject(Store);
  private readonly simulateur = inject(SimulateurRetraiteService);

  readonly isDue = signal(false);
  /** What went wrong with the last one. */
  readonly echec = signal<'refusee' | 'inconnue' | undefined>(undefined);

  private get cle() {
    return `facture-analyse.${this.store.selectSnapshot(IndividuState.individu)!.id}`;
  }

  async lire(): Promise<void> {
    this.isDue.set(!!(await deviceStorage.get(this.cle)));
  }

  async noter(isDue: boolean): Promise<void> {
    await (isDue ? deviceStorage.set(this.cle, 'due') : deviceStorage.remove(this.cle));
    this.isDue.set(isDue);
  }

  /** Sends what is due. Where nobody knows whether it arrived, it never leaves again. */
  async envoyer(): Promise<void> {
    // Another tab may have sent it.
    await this.lire();
    if (!this.isDue()) return;
    await this.noter(false);
    this.echec.set(undefined);
    try {
      await firstValueFrom(this.simulateur.postFacturationAbonnement(ANALYSE));
    } catch (failure) {
      const isRefus = failure instanceof HttpErrorResponse && [401, 403, 412, 422].includes(failure.status);
      if (isRefus) await this.noter(true);
      this.echec.set(isRefus ? 'refusee' : 'inconnue');
    }
  }
}
