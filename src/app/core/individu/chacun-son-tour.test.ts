import { defer, type Observable, of, Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { chacunSonTour } from './chacun-son-tour';

test('a newer change leaves once the older one was answered, unless it was given up meanwhile', async () => {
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
