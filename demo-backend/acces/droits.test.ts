import { expect, test, vi } from 'vitest';
import { createServer } from '../server.ts';
import { DROITS } from './droits.ts';

test('an advisor without any right does nothing but what is open to all', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  const { app, demo } = await createServer();
  demo.savers.get('GDURAND')!.conseiller = [];
  for (const [call, regle] of Object.entries(DROITS)) {
    const headers = { 'x-quor-authorization': demo.openSession('12345678', 'GDURAND').token };
    const [method, url] = call.split(' ') as ['GET' | 'POST', string];
    const { body } = await app.inject({ method, url, headers, payload: method === 'GET' ? undefined : {} });
    expect([call, body.includes('Droit manquant')]).toEqual([call, regle !== 'tous']);
  }
});
