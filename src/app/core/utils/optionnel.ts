import { catchError, forkJoin, from, type Observable, type ObservableInput, of, timeout } from 'rxjs';

/** Milliseconds for which a page waits for what it can do without. */
export const PATIENCE = 10_000;

/** For what a page can do without: it is absent where the call fails, or keeps the page waiting. */
export const optionnel = <T>(call: ObservableInput<T>): Observable<T | undefined> =>
  from(call).pipe(
    timeout(PATIENCE),
    catchError(() => of(undefined)),
  );

/** For several at once: one that fails leaves the others. */
export const optionnels = (calls: readonly ObservableInput<unknown>[]) =>
  forkJoin(calls.map((call) => optionnel(call)));
