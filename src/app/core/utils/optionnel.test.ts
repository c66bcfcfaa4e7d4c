import { HttpErrorResponse } from '@angular/common/http';
import { firstValueFrom, map, NEVER, of, throwError } from 'rxjs';
import { afterEach, expect, test, vi } from 'vitest';
import { optionnel, PATIENCE } from './optionnel';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  ['that is refused', throwError(() => new HttpErrorResponse({ status: 500 })), 0],
  ['that does not come', NEVER, 0],
  ['that we read wrongly, and tell of it', of({}).pipe(map((answer) => (answer as { plans: [] }).plans.length)), 1],
])('a page does without an answer %s', async (_, call, fautes) => {
  const dire = vi.fn();
  vi.stubGlobal('reportError', dire);
  vi.useFakeTimers();
  const recue = firstValueFrom(optionnel<unknown>(call));
  await vi.advanceTimersByTimeAsync(PATIENCE);
  expect(await recue).toBeUndefined();
  expect(dire).toHaveBeenCalledTimes(fautes);
});
