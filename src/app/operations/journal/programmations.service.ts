import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { AppShowSnackBar } from '@app/core/app/app.actions';
import { RachatService } from '@app/core/rachat';
import { Store } from '@ngxs/store';
import { VersementService } from '@app/core/versement/versement.service';
import { map, type Observable } from 'rxjs';

/** Payments and withdrawals that come back regularly: the journal leads to those that still exist. */
@Injectable({ providedIn: 'root' })
export class ProgrammationsService {
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly versements = inject(VersementService);
  private readonly rachats = inject(RachatService);

  ouvrir({ id, type }: { id: string; type: string }) {
    this.getIds(type).subscribe({
      next: (ids) => {
        if (ids.includes(id)) this.router.navigate(['/profil/operations', id], { queryParams: { type } });
        else this.say('programmation_finie');
      },
      error: () => this.say('programmation_erreur'),
    });
  }

  private getIds(type: string): Observable<string[]> {
    return type === 'versement'
      ? this.versements.getVVP().pipe(map((versements) => versements.map(({ idOperation }) => idOperation)))
      : this.rachats.getProgrammes().pipe(map((programmes) => programmes.map(({ id }) => id)));
  }

  private say(texte: string) {
    const message = `journal#ui.page.journal.evenement.${texte}`;
    this.store.dispatch(new AppShowSnackBar({ message, opts: { duration: 10_000 } }));
  }
}
