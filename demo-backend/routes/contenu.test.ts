import { expect, test } from 'vitest';
import { createServer } from '../server.ts';

test.each([
  ['translations/en-GB/default', 200],
  ['translations/fr-FR/quor-core:country', 200],
  ['translations/fr-FR/unknown', 404],
  ['translations/..%2F..%2F..%2F/package', 404],
  ['external/cgu?locale=en-GB', 200],
  ['external/cgu?locale=..%2F..%2Fdist', 404],
  ['external/..%2Ffr-FR%2Fcgu', 404],
  ['resource/image/banniere-zelb.svg', 200],
  ['resource/image/..%2Fserver.ts', 404],
])('answers /public/%s with %i', async (address, status) => {
  const { app } = await createServer();
  expect((await app.inject(`/public/${address}`)).statusCode).toBe(status);
});

test.each([
  ['localhost:4200', 'kor'],
  ['pel.localhost:4200', 'pel'],
  ['mervel.localhost', 'mervel'],
])('%s is the site of the edition %s', async (host, tcc) => {
  const { app } = await createServer();
  expect((await app.inject({ url: '/public/configuration', headers: { host } })).json().tcc).toBe(tcc);
});
