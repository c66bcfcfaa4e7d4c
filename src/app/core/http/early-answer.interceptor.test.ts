import { type HttpErrorResponse, type HttpEvent, HttpRequest, HttpResponse } from '@angular/common/http';
import { firstValueFrom, of } from 'rxjs';
import { earlyAnswerInterceptor } from './early-answer.interceptor';

const ADDRESS = '/api/individu';

function pass(token: string, method = 'GET') {
  const request = new HttpRequest(method, ADDRESS, null);
  const authorized = request.clone({ setHeaders: { 'X-quor-authorization': token, 'Accept-Language': 'fr-FR' } });
  return earlyAnswerInterceptor(authorized, () => of<HttpEvent<unknown>>(new HttpResponse({ body: 'asked now' })));
}

const ask = async (token: string, method?: string) =>
  ((await firstValueFrom(pass(token, method))) as HttpResponse<unknown>).body;

function prepare(body: Promise<unknown> = Promise.resolve('early'), language = 'fr-FR') {
  globalThis.earlyAnswers = new Map([[ADDRESS, { token: 'a', language, body }]]);
}

afterEach(() => (globalThis.earlyAnswers = undefined));

test('an early answer serves once', async () => {
  prepare();
  expect([await ask('a'), await ask('a')]).toEqual(['early', 'asked now']);
});

test('and its own session alone', async () => {
  prepare();
  expect([await ask('b'), await ask('a')]).toEqual(['asked now', 'asked now']);
});

test('and what was asked for in a language whose texts did not come is asked anew', async () => {
  prepare(undefined, 'en-GB');
  expect(await ask('a')).toBe('asked now');
});

test('a change makes it out of date', async () => {
  prepare();
  expect([await ask('a', 'DELETE'), await ask('a')]).toEqual(['asked now', 'asked now']);
});

test('an early question that failed is asked anew', async () => {
  prepare(Promise.reject(new Error('401')));
  expect(await ask('a')).toBe('asked now');
});

test('one that a busy site refused is asked anew after the pause that it wants', async () => {
  prepare(Promise.reject(new Response(null, { status: 503, headers: { 'Retry-After': '3' } })));
  const answer$ = pass('a');
  const failure = await firstValueFrom(answer$).catch((failure: HttpErrorResponse) => failure);
  expect(failure).toMatchObject({ status: 503 });
  expect((failure as HttpErrorResponse).headers.get('Retry-After')).toBe('3');
  expect(await firstValueFrom(answer$)).toMatchObject({ body: 'asked now' });
});
