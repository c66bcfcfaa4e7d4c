import { finalize, Observable, tap } from 'rxjs';
import { seul } from '../utils/seul';

/** What a page has sent may still arrive for so long after the page is gone. */
const RETARD = 30_000;

/**
 * Of two changes of the same thing the newer holds, from whichever tab: it leaves once the older one was answered. One
 * that opens a request (`isSuivi`) also waits for an older one whose page is gone, as after a reload.
 */
export const chacunSonTour = <T>(quoi: string, envoi$: Observable<T>, isSuivi = false): Observable<T> =>
  new Observable<T>((abonne) => {
    seul(quoi, async () => {
      if (isSuivi && !abonne.closed) await partis.attendre(quoi);
      if (abonne.closed) return;
      if (isSuivi) partis.noter(quoi, Date.now());
      const repondu = () => partis.noter(quoi);
      const suivi$ = envoi$.pipe(tap({ next: repondu, error: repondu }));
      await new Promise<void>((fin) => abonne.add(suivi$.pipe(finalize(fin)).subscribe(abonne)));
    }).catch((failure) => abonne.error(failure));
  });

/** When the changes left that have no answer yet, for all tabs. Where storage is forbidden, none has. */
const partis = {
  async attendre(quoi: string) {
    const reste = partis.lire(quoi) + RETARD - Date.now();
    if (reste > 0) await new Promise((fin) => setTimeout(fin, Math.min(reste, RETARD)));
  },
  lire(quoi: string) {
    try {
      return Number(localStorage.getItem(`parti.${quoi}`));
    } catch {
      return 0;
    }
  },
  noter(quoi: string, depuis?: number) {
    try {
      if (depuis) localStorage.setItem(`parti.${quoi}`, String(depuis));
      else localStorage.removeItem(`parti.${quoi}`);
    } catch {
      // Only the lock is left.
    }
  },
};
