import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Actions, Store } from '@ngxs/store';
import { SimulateurRetraiteService } from './simulateur-retraite.service';
import { EMPTY, of, throwError } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { FactureAnalyse } from './facture-analyse';

let individu = { id: '1' };
const postFacturationAbonnement = vi.fn();

/** As a tab that was just opened. */
function ouvrir() {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      FactureAnalyse,
      { provide: Actions, useValue: EMPTY },
      { provide: Store, useValue: { selectSnapshot: () => individu } },
      { provide: SimulateurRetraiteService, useValue: { postFacturationAbonnement } },
    ],
  });
  return TestBed.inject(FactureAnalyse);
}

beforeEach(() => {
  localStorage.clear();
  individu = { id: '1' };
  postFacturationAbonnement.mockReset();
});

test.each([
  [undefined, undefined, 1],
  [409, undefined, 1],
  [422, 'refusee', 2],
  [500, 'inconnue', 2],
  [0, 'inconnue', 2],
] as const)('answered %s, a bill is %s and leaves %s times in two visits', async (status, echec, fois) => {
  postFacturationAbonnement.mockReturnValue(
    status === undefined ? of({}) : throwError(() => new HttpErrorResponse({ status })),
  );
  await ouvrir().noter(true);
  for (let visite = 0; visite < 2; visite++) {
    const facture = ouvrir();
    await Promise.all([facture.regler(true), facture.regler(true)]);
    expect(facture.echec()).toBe(echec);
  }
  expect(postFacturationAbonnement).toHaveBeenCalledTimes(fois);
});

test('a bill is due to nobody else on this device', async () => {
  individu = { id: '4711' };
  await ouvrir().noter(true);
  expect(JSON.stringify({ ...localStorage })).toContain('facture-analyse');
  expect(JSON.stringify({ ...localStorage })).not.toContain('4711');
  individu = { id: '2' };
  await ouvrir().regler(true);
  expect(postFacturationAbonnement).not.toHaveBeenCalled();
});

test.each([
  ['has just left', 0, 1],
  ['never arrived', 3_600_000, 0],
])('while nothing is subscribed, the bill of an order that %s', async (_, age, fois) => {
  postFacturationAbonnement.mockReturnValue(of({}));
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now - age);
  await ouvrir().noter(true);
  clock.mockRestore();
  await ouvrir().regler(false);
  expect(postFacturationAbonnement).not.toHaveBeenCalled();
  await ouvrir().regler(true);
  expect(postFacturationAbonnement).toHaveBeenCalledTimes(fois);
});
