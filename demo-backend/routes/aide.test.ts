import { expect, test } from 'vitest';
import { createServer } from '../server.ts';

test.each([
  ['décès', /si je meurs/],
  ['si je meurs', /si je meurs/],
  ['être rappelé', /rappelé/],
  ['quitter la France', /France/],
])('the search for "%s" finds its answer', async (q, name) => {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession('12345678').token };
  const trouves = await app.inject({ url: '/api/egain/kb/search', query: { q, portalId: 'vek' }, headers });
  expect(trouves.json()).toEqual([expect.objectContaining({ name: expect.stringMatching(name) })]);
});
