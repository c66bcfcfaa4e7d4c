import { type HttpErrorResponse } from '@angular/common/http';
import { catchError, defaultIfEmpty, mergeMap, type Observable, of, throwError } from 'rxjs';

/**
 * For what can be done only once: it may fail although it was done, when its answer was lost or the browser has repeated
 * it. `isFait` finds out.
 */
export const saufSiFait =
  (isFait: (failure: HttpErrorResponse) => Observable<boolean>) =>
  (call$: Observable<unknown>): Observable<unknown> =>
    call$.pipe(
      catchError((failure: HttpErrorResponse) =>
        isFait(failure).pipe(
          catchError(() => of(false)),
          defaultIfEmpty(false),
          mergeMap((fait) => (fait ? of(undefined) : throwError(() => failure))),
        ),
      ),
    );
