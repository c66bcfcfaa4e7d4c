import { finalize, Observable } from 'rxjs';
import { seul } from '../utils/seul';

/** Of two changes of the same thing the newer holds, from whichever tab: it leaves once the older one was answered. */
export const chacunSonTour = <T>(quoi: string, envoi$: Observable<T>): Observable<T> =>
  new Observable<T>((abonne) => {
    seul(quoi, async () => {
      if (abonne.closed) return;
      await new Promise<void>((fin) => abonne.add(envoi$.pipe(finalize(fin)).subscribe(abonne)));
    }).catch((failure) => abonne.error(failure));
  });
