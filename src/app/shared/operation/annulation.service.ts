import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { ApresChangement } from '@app/core/app/apres-changement';
import { AppShowSnackBar } from '@app/core/app/app.actions';
import { type Operation, OperationService } from '@app/core/operation';
import { Store } from '@ngxs/store';

/** No answer, or one that says nothing about the order. */
const isSansReponse = (status: number) => !status || status === 408 || status >= 500;

/** Takes an operation back. Goes on when the screen that asked is gone. */
@Injectable({ providedIn: 'root' })
export class AnnulationService {
  private readonly store = inject(Store);
  private readonly apresChangement = inject(ApresChangement);
  private readonly operationService = inject(OperationService);

  annuler({ idOpeInd, casDeGestion }: Operation) {
    this.operationService.cancelOp(idOpeInd).subscribe({
      next: () => {
        this.reload(casDeGestion);
        this.say('ui.page.error.opsucces', 5000);
      },
      error: ({ status }: HttpErrorResponse) => {
        this.reload();
        this.say(`journal#ui.page.journal.annulation.${isSansReponse(status) ? 'inconnu' : 'refus'}`);
      },
    });
  }

  private reload(casDeGestion?: string) {
    this.apresChangement.recharger('operation', ...(casDeGestion === 'DIVEP' ? (['conseil'] as const) : []));
  }

  /** What went wrong stays until it is closed. */
  private say(message: string, duration = 0) {
    this.store.dispatch(new AppShowSnackBar({ message, opts: { duration } }));
  }
}
