import { HttpErrorResponse, type HttpEvent, HttpHeaders, HttpRequest, HttpResponse } from '@angular/common/http';
import { defer, firstValueFrom, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { repeatReadInterceptor } from './repeat-read.interceptor';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** How often a call left that fails the first times, and how it ended. */
async function send(request: HttpRequest<unknown>, statuses: number[], retryAfter?: string) {
  const headers = new HttpHeaders(retryAfter && { 'Retry-After': retryAfter });
  let count = 0;
  // A retry subscribes again to the same stream, so `defer` is what makes each attempt count and
  // take the next status.
  const next = () =>
    defer(() => {
      const status = statuses[count++];
      return status === undefined
        ? of<HttpEvent<unknown>>(new HttpResponse({ status: 200 }))
        : throwError(() => new HttpErrorResponse({ status, headers }));
    });
  // Both outcomes are handled before the timers run, so a failure meanwhile is no unhandled
  // rejection. Awaiting the end first would hang, as the pauses pass only when the timers are run.
  const end = firstValueFrom(repeatReadInterceptor(request, next)).then(
    () => 'answered',
    ({ status }: HttpErrorResponse) => status,
  );
  await vi.runAllTimersAsync();
  return [count, await end];
}

const read = new HttpRequest('GET', '/api/individu');
const order = new HttpRequest('POST', '/api/individu/rachats', {});

test.each([
  ['a read whose connection broke is asked for again', read, [0], [2, 'answered']],
  ['so is one that did not reach the back end', read, [503, 502], [3, 'answered']],
  ['not for ever', read, [0, 0, 0, 0], [3, 0]],
  ['a read for which a gateway has waited is not', read, [504], [1, 504]],
  ['a read that the back end refused is not', read, [500], [1, 500]],
  ['nor an order, which may have arrived', order, [0], [1, 0]],
])('%s', async (_, request, statuses, expected) => {
  expect(await send(request, statuses)).toEqual(expected);
});

// With the random part at 0.5, the pauses are 1.5 and 2.5 seconds, 4000 ms in all. A `Retry-After`
// of 4 outweighs both 1 and 2: twice 4.5 seconds. 6 is over the limit of 5, and a date gives NaN,
// which fails the comparison as well.
test.each([
  ['a second, then two, and a random part', undefined, [2, 1000 + 2000 + 2 * 500]],
  ['what a busy site asks for', '4', [2, 2 * (4000 + 500)]],
  ['nothing where that is long', '6', [0, 0]],
  ['nothing where the site is closed until some day', 'Mon, 04 Jan 2027 08:00:00 GMT', [0, 0]],
])('a read that is repeated waits %s', async (_, retryAfter, [repeated, waited]) => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const begin = Date.now();
  expect(await send(read, [503, 503, 503], retryAfter)).toEqual([1 + repeated, 503]);
  expect(Date.now() - begin).toBe(waited);
});
