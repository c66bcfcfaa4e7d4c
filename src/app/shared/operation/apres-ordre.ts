import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { OperationsChangees } from '@app/core/operation';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { HttpCancelService } from '@vek/calls';
import { catchError, EMPTY, type Observable, switchMap } from 'rxjs';

/** Loads anew what a page offers whenever an order has changed: it may have been taken back from there. */
export function apresOrdre(load: () => Observable<unknown>) {
  const httpCancel = inject(HttpCancelService);
  inject(Actions)
    .pipe(
      ofActionDispatched(OperationsChangees),
      switchMap(() => httpCancel.untilAnswered(load).pipe(catchError(() => EMPTY))),
      takeUntilDestroyed(),
    )
    .subscribe();
}
