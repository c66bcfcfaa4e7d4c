import { HttpErrorResponse, type HttpEvent, HttpRequest, HttpResponse } from '@angular/common/http';
import { defer, firstValueFrom, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { repeatReadInterceptor } from './repeat-read.interceptor';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** How often a call left that fails the first times, and how it ended. */
async function send(request: HttpRequest<unknown>, statuses: number[]) {
  let count = 0;
  const next = () =>
    defer(() => {
      const status = statuses[count++];
      return status === undefined
        ? of<HttpEvent<unknown>>(new HttpResponse({ status: 200 }))
        : throwError(() => new HttpErrorResponse({ status }));
    });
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
