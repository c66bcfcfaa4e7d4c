import { LexivoProvider } from '@vek/texts';
import { Observable } from 'rxjs';

/** Answers whether texts have come: for screens that know only from their data which ones they need. */
export const loadNamespaces = (lexivo: Pick<LexivoProvider, 'loadNamespaces'>, ns: string[]): Observable<boolean> =>
  new Observable((subscriber) =>
    lexivo.loadNamespaces(ns, (error) => {
      subscriber.next(!error);
      subscriber.complete();
    }),
  );
