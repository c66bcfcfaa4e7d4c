import { EMPTY, expand, type Observable, reduce } from 'rxjs';

/** A list that is asked for page by page, as long as one has another after it. */
export const getToutesPages = <T>(load: (page: number) => Observable<T[]>, hasSuite: (page: T[]) => boolean) =>
  load(0).pipe(
    expand((page, i) => (hasSuite(page) ? load(i + 1) : EMPTY)),
    reduce((tout: T[], page) => [...tout, ...page], []),
  );
