import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { createServer } from '../server.ts';
import { serveSite } from './site.ts';

const HEURE = 3_600_000;

test('the pages have the clock of the one who serves them', async () => {
  const { app } = await createServer();
  serveSite(app, join(import.meta.dirname, '../../src'), HEURE);
  const get = async (url: string) => (await app.inject(url)).body;
  expect((await app.inject('/')).headers['cache-control'], 'Back opens it anew').toBe('no-store');
  const [premier] = /<script[^>]*>/.exec(await get('/'))!;
  expect(premier).toContain('"horloge.js"');
  const [avancee, vraie] = [`${await get('/horloge.js')}; Date.now()`, 'Date.now()'].map((code) =>
    runInNewContext(code),
  );
  expect((avancee - vraie) / HEURE).toBeCloseTo(1);
});
