import { LexivoProvider } from '@vek/texts';
import { Observable } from 'rxjs';

/** Ends once texts are there, or can't be: for screens that know only from their data which ones they need. */
export const loadNamespaces = (lexivo: Pick<LexivoProvider, 'loadNamespaces'>, ns: string[]): Observable<true> =>
  new Observable((subscriber) =>
    lexivo.loadNamespaces(ns, () => {
      subscriber.next(true);
      subscriber.complete();
    }),
  );
