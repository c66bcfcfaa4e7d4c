import { expect, test } from 'vitest';
import { createServer } from '../server.ts';

test.each([
  ['translations/en-GB/default', 200],
  ['translations/fr-FR/quor-core:country', 200],
  ['translations/fr-FR/kor', 200],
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
  ['localhost', '0199001001', ['01.99.00.10.01', 'de 9.h à 18.h', '4 allée des Érables']],
  ['tib.localhost', '0199001004', ['01.99.00.10.04', 'de 9.h à 17.h.30']],
  ['mervel.localhost', '0199001006', ['01.99.00.10.06', '8 quai des Saules', '1 place des Tilleuls']],
])('%s has its own number, hours and address', async (host, numero, attendus) => {
  const { app } = await createServer();
  const get = (url: string) => app.inject({ url: `/public/${url}`, headers: { host } });
  const textes = (await get('translations/fr-FR/default')).json()['fr-FR'].default;
  expect(textes.ui.component.telephone.numero).toBe(numero);
  const { body } = await get('external/contact');
  for (const attendu of attendus) expect(body).toMatch(new RegExp(attendu));
  expect(body).not.toMatch(/{{|undefined|d-none/);
});

test.each([
  ['localhost:4200', 'kor'],
  ['pel.localhost:4200', 'pel'],
  ['mervel.localhost', 'mervel'],
])('%s is the site of the edition %s', async (host, tcc) => {
  const { app } = await createServer();
  expect((await app.inject({ url: '/public/configuration', headers: { host } })).json().tcc).toBe(tcc);
});
