import { type Issue } from '@app/core/envoi';
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { type ChangementIban } from '@app/core/individu/iban.service';
import { Dialogs } from '../../dialog/dialogs';
import { ChangementIbanComponent, type DemandeChangement, type ReponseChangement } from './changement-iban.component';

/** Asks for another account, then for its proof. */
@Injectable({ providedIn: 'root' })
export class ChangementIbanService {
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);

  /** Who comes back from the proof, or is refused, finds what was given. */
  async changer(
    demande: DemandeChangement,
    prouver: (change: ChangementIban) => Promise<Issue<unknown> | 'echec' | undefined>,
  ): Promise<void> {
    const { url } = this.router;
    let data = demande;
    while (this.router.url === url) {
      const avant = await this.dialogs.open<ReponseChangement, DemandeChangement>(ChangementIbanComponent, {
        data,
        disableClose: !!data.avant,
      });
      if (!avant) return;
      const issue = await prouver(avant.change);
      const isRefuse = issue !== 'echec' && issue?.etat === 'refuse';
      if (issue && !isRefuse) return;
      data = { ...demande, avant, isRefuse };
    }
  }
}
