import { inject, Injectable, signal } from '@angular/core';
import { getEchec } from '@app/core/envoi';
import { IndividuState } from '@app/core/individu';
import { ANALYSE } from '@app/core/individu/abonnements';
import { seul } from '@app/core/utils/seul';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { firstValueFrom } from 'rxjs';
import { getCleFacture } from './cle-facture';
import { SimulateurRetraiteService } from './simulateur-retraite.service';

/** An order that left so lately may still be recorded. */
const EN_ROUTE = 2 * 60_000;

/**
 * The bill of the analysis that the saver ordered on this device. It leaves as soon as the subscription shows: until it has
 * arrived the device remembers that it is due, also when the tab was closed.
 */
@Injectable()
export class FactureAnalyse {
  private readonly store = inject(Store);
  private readonly simulateur = inject(SimulateurRetraiteService);

  /** The failure of the last bill. */
  readonly echec = signal<'refusee' | 'inconnue' | undefined>(undefined);

  private getCle() {
    return getCleFacture('analyse', this.store.selectSnapshot(IndividuState.individu)!.id);
  }

  /** The order leaves, or was refused. */
  async noter(isDue: boolean): Promise<void> {
    this.echec.set(undefined);
    const cle = await this.getCle();
    return seul(cle, () => (isDue ? deviceStorage.set(cle, String(Date.now())) : deviceStorage.remove(cle)));
  }

  /** Bills a subscription; the bill of an order that never arrived is forgotten. */
  async regler(isAbonne: boolean): Promise<void> {
    const cle = await this.getCle();
    return seul(cle, async () => {
      const depuis = await deviceStorage.get(cle);
      // A bill that failed is asked for again on the next visit.
      if (!depuis || this.echec()) return;
      if (isAbonne) await this.envoyer(cle);
      else if (!(Date.now() - Number(depuis) < EN_ROUTE)) await deviceStorage.remove(cle);
    });
  }

  /** The back end bills an analysis once: what is billed already is refused as such. */
  private async envoyer(cle: string): Promise<void> {
    try {
      await firstValueFrom(this.simulateur.postFacturationAbonnement(ANALYSE));
    } catch (failure) {
      const echec = getEchec(failure);
      if (echec !== 'servi') return this.echec.set(echec === 'inconnu' ? 'inconnue' : 'refusee');
    }
    await deviceStorage.remove(cle);
  }
}
