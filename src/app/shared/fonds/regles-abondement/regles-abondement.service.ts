import { inject, Injectable } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { type ReglesAbondement } from '@app/core/versement/regles-abondement';
import { type Observable } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { type ReglesDemandees } from './regles-abondement.component';

/** Opens the employer's rules about a plan once they are there, or says that they can't be read. */
@Injectable({ providedIn: 'root' })
export class ReglesAbondementService {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);

  ouvrir(regles$: Observable<ReglesAbondement>, demande: Omit<ReglesDemandees, 'regle'>) {
    regles$.subscribe({
      next: (regle) => {
        void this.dialogs.open(
          import('./regles-abondement.component').then((m) => m.ReglesAbondementComponent),
          { data: { ...demande, regle } satisfies ReglesDemandees },
        );
      },
      error: () => this.app.showSnackBar({}),
    });
  }
}
