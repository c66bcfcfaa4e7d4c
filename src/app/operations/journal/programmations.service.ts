import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';
import { RachatService } from '@app/core/rachat';
import { optionnel } from '@app/core/utils/optionnel';
import { VersementService } from '@app/core/versement/versement.service';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { map, type Observable } from 'rxjs';

/** Payments and withdrawals that come back regularly: the journal leads to those that still exist. */
@Injectable({ providedIn: 'root' })
export class ProgrammationsService {
  private readonly router = inject(Router);
  private readonly app = inject(AppProvider);
  private readonly versements = inject(VersementService);
  private readonly rachats = inject(RachatService);
  private readonly presence = inject(Presence);
  private readonly dialogs = inject(Dialogs);
  private demande?: string;

  /** Of all that is asked for here, the last opens. */
  async ouvrir({ id, type }: { id: string; type: string }) {
    this.demande = id;
    this.app.oublierEchec();
    const { demandes } = this.dialogs;
    const ids = await this.presence.attendre(optionnel(this.getIds(type)));
    if (this.demande !== id || this.dialogs.demandes !== demandes) return;
    if (!ids) this.say('programmation_erreur');
    else if (ids.includes(id)) this.router.navigate(['/profil/operations', id], { queryParams: { type } });
    else this.say('programmation_finie');
  }

  private getIds(type: string): Observable<string[]> {
    return type === 'versement'
      ? this.versements.getVVP().pipe(map((versements) => versements.map(({ idOperation }) => idOperation)))
      : this.rachats.getProgrammes().pipe(map((programmes) => programmes.map(({ id }) => id)));
  }

  private say(texte: string) {
    const message = `journal#ui.page.journal.evenement.${texte}`;
    this.app.showSnackBar({ message, opts: { duration: 10_000 } });
  }
}
