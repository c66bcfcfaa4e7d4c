import { Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { DerniereReponse } from './derniere-reponse';

test.each([
  [['ancienne', 'nouvelle'], 'nouvelle'],
  [['nouvelle', 'ancienne'], 'nouvelle'],
  [['ancienne'], 'ancienne'],
])('of the answers %j stays %s', (ordre, garde) => {
  const derniere = new DerniereReponse();
  const entendues = vi.fn();
  let gardee = '';
  const demander = () => {
    const reponse$ = new Subject<string>();
    reponse$.pipe(derniere.garder((reponse) => (gardee = reponse))).subscribe(entendues);
    return reponse$;
  };
  const demandes: Record<string, Subject<string>> = { ancienne: demander(), nouvelle: demander() };
  for (const reponse of ordre) demandes[reponse].next(reponse);
  expect(gardee).toBe(garde);
  expect(entendues).toHaveBeenCalledTimes(ordre.length);
});
