import { expect, test, vi } from 'vitest';
import { verserPer } from '../ordres/versements-per.ts';
import { verser } from '../ordres/versements.ts';
import { createServer } from '../server.ts';

const LOGIN = '80123456';

test.each(['plan', 'contract'])('two pages of the bank for one payment into a %s: one debits', async (kind) => {
  vi.spyOn(console, 'log').mockReturnValue();
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession(LOGIN).token };
  const saver = demo.savers.get(LOGIN)!;
  const { id } = saver.individu;
  const instructions = [{ idDispositif: '9301', idFonds: '101', valeur: 50 }];
  const commun = { idInd: id, idUser: id, idEnt: '501', valType: 'montant', typeReglement: 'CBQIN' } as const;
  const perso = { montantVersement: 50, codeTypeVersement: 'VVL', typeReglement: 'CBQIN' } as const;
  const adresse =
    kind === 'plan'
      ? `/api/paybox/payment/call/${verser(saver, { ...commun, montant: 50, instructions }, false).idOpeInd}/FRA`
      : `/api/payboxPel/payment/call/${verserPer(saver, { contrat: '7002', affilie: 'A-552' }, perso, {}).message.referenceOperation}/FRA`;
  const ouvrir = () => app.inject({ url: adresse, headers });
  const pages = [await ouvrir(), await ouvrir()].map(({ body }) => /\/passerelle\/[\w-]+/.exec(body)![0]);
  const suites = [];
  for (const page of pages) {
    suites.push((await app.inject({ method: 'POST', url: `${page}/payer` })).headers.location);
  }
  expect(suites).toEqual([expect.stringContaining('success'), expect.stringContaining('canceled')]);
  expect((await ouvrir()).statusCode).toBe(409);
});
