import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { OperationsChangees } from '@app/core/operation';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { HttpCancelService } from '@vek/calls';
import { catchError, EMPTY, type Observable, switchMap } from 'rxjs';
import { CadreFluxComponent } from '../flux/cadre-flux.component';

/**
 * Loads anew what a page offers whenever an order has changed: it may have been taken back from there. Where a part of that
 * fails, the flow shows nothing of before: all of it is loaded, or can be tried again.
 */
export function apresOrdre(load: () => Observable<unknown>) {
  const httpCancel = inject(HttpCancelService);
  const cadre = inject(CadreFluxComponent, { optional: true });
  inject(Actions)
    .pipe(
      ofActionDispatched(OperationsChangees),
      switchMap(() =>
        httpCancel.untilAnswered(load).pipe(
          catchError(() => {
            cadre?.charger();
            return EMPTY;
          }),
        ),
      ),
      takeUntilDestroyed(),
    )
    .subscribe();
}
