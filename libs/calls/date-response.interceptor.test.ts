/*
 * Passes one answer through the interceptor, with the text inside a list of records, and checks
 * that the body was rewritten in place at that depth.
 */
import { HttpRequest, HttpResponse } from '@angular/common/http';
import { firstValueFrom, of } from 'rxjs';
import { expect, test } from 'vitest';
import { dateResponseInterceptor } from './date-response.interceptor';

// The offset is dropped, not converted: 08:30+01:00 becomes 08:30Z, not 07:30Z.
test.each([
  ['a wall time, whatever zone it names', '2027-03-10T08:30:00.000+01:00', '2027-03-10T08:30:00.000Z'],
  ['a day', '2027-03-10', '2027-03-10T00:00:00.000Z'],
  ['a wall time in a record that is written out', '{"le":"2027-03-10T08:30:00+0100"}', '{"le":"2027-03-10T08:30:00Z"}'],
  ['a long number, which is not rounded', '{"compte":12345678901234567890}', '{"compte":12345678901234567890}'],
])('%s is read as it was written', async (_, texte, lu) => {
  const answer = new HttpResponse({ body: { dans: [{ texte }] } });
  const read$ = dateResponseInterceptor(new HttpRequest('GET', '/'), () => of(answer));
  // The rewriting happens as the answer flows, so the stream has to be read first.
  await firstValueFrom(read$);
  expect(answer.body).toEqual({ dans: [{ texte: lu }] });
});
