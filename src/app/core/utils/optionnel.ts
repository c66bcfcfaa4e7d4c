import { catchError, type Observable, of } from 'rxjs';

/** For what a page can do without: it is absent where the call fails. */
export const optionnel = <T>(call$: Observable<T>): Observable<T | undefined> =>
  call$.pipe(catchError(() => of(undefined)));
