import { defer, type Observable, of, Subject } from 'rxjs';
import { afterEach, expect, test, vi } from 'vitest';
import { chacunSonTour } from './chacun-son-tour';

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['without locks', undefined],
  // Where a browser forbids its storage.
  ['with locks refused', { request: () => Promise.reject(new DOMException('Denied', 'SecurityError')) }],
])('a newer change leaves once the older one was answered, unless it was given up meanwhile: %s', async (_, locks) => {
  vi.stubGlobal('navigator', { locks });
  const partis: string[] = [];
  const envoyer = (nom: string, reponse$: Observable<unknown>) => {
    const envoi$ = defer(() => {
      partis.push(nom);
      return reponse$;
    });
    return chacunSonTour('pays', envoi$).subscribe();
  };
  const reponse = new Subject();
  envoyer('ancien', reponse);
  const abandonne = envoyer('abandonné', of(undefined));
  envoyer('nouveau', of(undefined));
  await vi.waitFor(() => expect(partis).toEqual(['ancien']));
  abandonne.unsubscribe();
  reponse.complete();
  await vi.waitFor(() => expect(partis).toEqual(['ancien', 'nouveau']));
});
