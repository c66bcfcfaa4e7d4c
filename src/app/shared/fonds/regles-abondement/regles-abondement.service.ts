import { inject, Injectable } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';
import { type ReglesAbondement } from '@app/core/versement/regles-abondement';
import { type Observable } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { type ReglesDemandees } from './regles-abondement.component';

/** Opens the employer's rules about a plan once they are there, or says that they can't be read. */
@Injectable({ providedIn: 'root' })
export class ReglesAbondementService {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly presence = inject(Presence);

  async ouvrir(regles$: Observable<ReglesAbondement>, demande: Omit<ReglesDemandees, 'regle'>) {
    this.app.oublierEchec();
    try {
      const data: ReglesDemandees = { ...demande, regle: await this.presence.attendre(regles$) };
      await this.dialogs.open(
        import('./regles-abondement.component').then((m) => m.ReglesAbondementComponent),
        // The first rule can lie far below its funds.
        { data, disableClose: true, autoFocus: 'dialog' },
      );
    } catch {
      this.app.showSnackBar({});
    }
  }
}
