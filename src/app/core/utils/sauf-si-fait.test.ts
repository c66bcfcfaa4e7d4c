/*
 * Sends calls that succeed or fail through `saufSiFait` with different answers of the look, and
 * compares the status that is left.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { EMPTY, firstValueFrom, type Observable, of, throwError } from 'rxjs';
import { expect, test } from 'vitest';
import { saufSiFait } from './sauf-si-fait';

const echec = (status: number) => throwError(() => new HttpErrorResponse({ status }));

test.each<[string, Observable<unknown>, Observable<boolean>, number]>([
  ['accepted', of({}), of(false), 0],
  ['done although its answer says no', echec(409), of(true), 0],
  ['refused', echec(409), of(false), 409],
  ['lost, and nobody can tell', echec(504), echec(500), 504],
  ['lost, and the look was given up', echec(504), EMPTY, 504],
])('%s', async (_, call$, isFait$, status) => {
  // Success becomes 0, so that one number tells both outcomes: a 409 found done gives 0, a 504
  // whose look fails stays 504.
  const issue = firstValueFrom(call$.pipe(saufSiFait(() => isFait$))).then(
    () => 0,
    (failure: HttpErrorResponse) => failure.status,
  );
  expect(await issue).toBe(status);
});
