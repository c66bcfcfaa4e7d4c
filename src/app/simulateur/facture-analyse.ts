import { inject, Injectable, signal } from '@angular/core';
import { getEchec } from '@app/core/envoi';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { SimulateurRetraiteService } from './simulateur-retraite.service';
import { firstValueFrom } from 'rxjs';
import { ANALYSE } from './regles';

/** An order that left so lately may still be recorded. */
const EN_ROUTE = 10 * 60_000;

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

  /** The device holds since when it is due, or that nobody knows whether it arrived. */
  async lire(): Promise<void> {
    const facture = await deviceStorage.get(this.cle);
    this.isDue.set(!!facture && facture !== 'inconnue');
    if (facture === 'inconnue') this.echec.set('inconnue');
  }

  async noter(isDue: boolean): Promise<void> {
    await (isDue ? deviceStorage.set(this.cle, String(Date.now())) : deviceStorage.remove(this.cle));
    this.isDue.set(isDue);
  }

  /** Nothing is subscribed: nothing is billed, unless the order is still on its way. */
  async attendreOrdre(): Promise<void> {
    const depuis = Number(await deviceStorage.get(this.cle));
    if (!(Date.now() - depuis < EN_ROUTE)) await this.noter(false);
    this.isDue.set(false);
  }

  /** Sends what is due. Where nobody knows whether it arrived, it never leaves again. */
  async envoyer(): Promise<void> {
    // Another tab may have sent it.
    await this.lire();
    if (!this.isDue()) return;
    // The page may be closed before the answer.
    await deviceStorage.set(this.cle, 'inconnue');
    this.isDue.set(false);
    this.echec.set(undefined);
    try {
      await firstValueFrom(this.simulateur.postFacturationAbonnement(ANALYSE));
      await this.noter(false);
    } catch (failure) {
      const isRefus = ['preuve', 'refus'].includes(getEchec(failure));
      if (isRefus) await this.noter(true);
      this.echec.set(isRefus ? 'refusee' : 'inconnue');
    }
  }
}
