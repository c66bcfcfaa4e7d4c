import { EMPTY, expand, type Observable, reduce } from 'rxjs';

/** A list that is asked for page by page, as long as one has another after it. */
export const getToutesPages = <T>(charger: (page: number) => Observable<T[]>, hasSuite: (page: T[]) => boolean) =>
  charger(0).pipe(
    expand((page, i) => (hasSuite(page) ? charger(i + 1) : EMPTY)),
    reduce((tout: T[], page) => [...tout, ...page], []),
  );
