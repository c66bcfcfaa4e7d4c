import { HttpErrorResponse } from '@angular/common/http';
import {
  catchError,
  forkJoin,
  from,
  map,
  type Observable,
  type ObservableInput,
  of,
  timeout,
  TimeoutError,
} from 'rxjs';

/** Milliseconds for which a page waits for what it can do without. */
export const PATIENCE = 10_000;

/** For what a page can do without: it is absent where the call fails, or keeps the page waiting. */
export const optionnel = <T>(call: ObservableInput<T>): Observable<T | undefined> =>
  from(call).pipe(
    timeout(PATIENCE),
    catchError((failure: unknown) => {
      // A fault of ours: the `ErrorHandler` hears of it.
      if (!(failure instanceof HttpErrorResponse || failure instanceof TimeoutError)) reportError(failure);
      return of(undefined);
    }),
  );

/** For several at once: one that fails leaves the others. Tells whether all were answered. */
export const optionnels = (calls: readonly ObservableInput<unknown>[]): Observable<boolean> =>
  forkJoin(calls.map((call) => optionnel(from(call).pipe(map(() => true))))).pipe(
    map((reponses) => reponses.every(Boolean)),
  );
