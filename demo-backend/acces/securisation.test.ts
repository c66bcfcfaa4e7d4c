import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Message } from '../courrier/messages.ts';
import { REFERENTIELS } from '../reglages/referentiel.ts';
import { createServer } from '../server.ts';

const LOGIN = '12345678';
const PASSWORD = '049527';
beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue());
afterEach(() => void vi.restoreAllMocks());

async function start(securisation: 'sms' | 'motDePasse' = 'sms', cloneur?: string) {
  const { app, demo } = await createServer();
  Object.assign(demo.savers.get(LOGIN)!, { securisation, operations: [], evenements: [] });
  const headers = { 'x-quor-authorization': demo.openSession(LOGIN, cloneur).token };
  const call = (method: 'GET' | 'POST' | 'PUT' | 'DELETE', url: string, payload?: object) =>
    app.inject({ method, url, payload, headers });
  const isSms = securisation === 'sms';
  /** The proof for one operation: by default the order's own. */
  const ouvrir = async (operation = 'ARBITRAGE') => {
    const demande = { listOperations: [operation] };
    const { idEvenement } = (await call('POST', '/api/individu/confirmOperation', demande)).json();
    const code = isSms ? ((await app.inject('/demo/codes')).json() as Message[]).at(-1)!.code : PASSWORD;
    return { securityType: isSms ? 'sms' : 'password', code, codeVerify: idEvenement };
  };
  const premiere = await ouvrir();
  const order = (nbParts: number, code = premiere.code, preuve: object = premiere) =>
    call('POST', '/api/individu/arbitragesEtendus', {
      dispositifs: [
        { idSource: '9101', idCible: '9101', fonds: [{ idSource: '101', idCible: '102', nbParts, echeances: [] }] },
      ],
      ...preuve,
      code,
    });
  return { call, demo, ouvrir, premiere, order };
}

test.each([
  ['sms', 403],
  ['motDePasse', 401],
] as const)(
  'only an accepted order uses its proof up (%s), and a repeated call makes no second one',
  async (par, faux) => {
    const { demo, order } = await start(par);
    const answers = [];
    for (const [nbParts, code] of [[1e6, 'x'], [10, 'x'], [1e6], [10], [10], [1e6, 'x']] as const) {
      answers.push((await order(nbParts, code)).statusCode);
    }
    expect(answers).toEqual([422, faux, 422, 200, 409, 409]);
    expect(demo.savers.get(LOGIN)!.operations).toHaveLength(1);
  },
);

test('a code proves only what it was sent for', async () => {
  const { ouvrir, premiere, order } = await start();
  const autre = await ouvrir('BULLETIN_OPTION');
  for (const preuve of [autre, { ...premiere, code: autre.code }, { ...autre, code: premiere.code }])
    expect((await order(10, preuve.code, preuve)).statusCode).toBe(403);
  expect((await order(10)).statusCode).toBe(200);
});

test('the password proves nothing where a code is sent', async () => {
  const { premiere, order } = await start();
  expect((await order(10, PASSWORD, { ...premiere, securityType: 'password' })).statusCode).toBe(422);
});

test('the third wrong password ends the session, and blocks the login', async () => {
  const { call, order } = await start('motDePasse');
  const essayer = async (code: string) => {
    const { statusCode } = await order(10, code);
    return [statusCode, (await call('GET', '/public/session')).json().isAuthenticated];
  };
  expect([await essayer('x'), await essayer('x'), await essayer('x')]).toEqual([
    [401, true],
    [401, true],
    [401, false],
  ]);
  const login = { username: LOGIN, password: PASSWORD };
  expect((await call('POST', '/public/login/virtualKeyboard', login)).statusCode).toBe(403);
});

test('a code that was read while another one was sent counts for ten minutes, once', async () => {
  const { ouvrir, premiere, order } = await start();
  const depart = Date.now();
  const essayer = async (code: string, minutes: number) => {
    const preuve = await ouvrir();
    vi.spyOn(Date, 'now').mockReturnValue(depart + minutes * 60_000);
    return (await order(10, code, preuve)).statusCode;
  };
  expect([await essayer(premiere.code, 9), await essayer(premiere.code, 9)]).toEqual([200, 403]);
  const { code } = await ouvrir();
  expect([await essayer(code, 20)]).toEqual([403]);
});

test('an advisor sends an order, and takes it back, only with the right to', async () => {
  const { call, demo, order } = await start('sms', 'GDURAND');
  const [{ texte }] = ((await call('GET', '/demo/codes')).json() as Message[]).slice(-1);
  expect(texte).toMatch(/conseiller.* pour changer de fonds .*que si vous nous avez appelés : \d{6}$/);
  const conseiller = demo.savers.get('GDURAND')!;
  const droits = conseiller.conseiller;
  conseiller.conseiller = ['individuEmail.modifier'];
  expect((await order(10)).statusCode).toBe(422);
  conseiller.conseiller = droits;
  const { referenceOperation } = (await order(10)).json();
  // The details tell the saver that it was not given on the site.
  expect(demo.savers.get(LOGIN)).toMatchObject({ operations: [{ canalValidation: 'TELEPHONE' }] });
  expect(demo.savers.get(LOGIN)).not.toHaveProperty('canal');
  conseiller.conseiller = ['bulletinOptions.modifier'];
  expect((await call('DELETE', `/api/operation/${referenceOperation}`)).statusCode).toBe(422);
  conseiller.conseiller = droits;
  expect((await call('DELETE', `/api/operation/${referenceOperation}`)).statusCode).toBe(200);
});

test("an advisor proves nothing with the saver's password", async () => {
  const { demo, order } = await start('motDePasse', 'GDURAND');
  expect((await order(10)).statusCode).toBe(422);
  expect(demo.savers.get(LOGIN)!.operations ?? []).toEqual([]);
});

test('the code for a bank account names the analysis only to who may be paying one', async () => {
  const { call, demo } = await start();
  const lireSms = async () => {
    await call('POST', '/api/individu/confirmOperation', { listOperations: ['MAJ_COORD_BANCAIRE'] });
    return ((await call('GET', '/demo/codes')).json() as Message[]).at(-1)!.texte;
  };
  Object.assign(demo.savers.get(LOGIN)!, { abonnements: [{ nomProduit: 'ABONNEMENT-BRI-ANALYSE' }] });
  expect(await lireSms()).toMatch(/^Votre code pour changer de compte bancaire : \d{6}$/);
  const nomProduit = 'CONSENTEMENT-BRI-NIVEAU-2';
  await call('PUT', '/api/individuConsentements/update', { codeProduit: nomProduit, nomProduit, statut: true });
  expect(await lireSms()).toContain('payer une analyse');
});

test('who has no mobile is asked for the password', async () => {
  const { call, demo } = await start();
  demo.savers.get(LOGIN)!.individu.individuProfilDto!.telPortable = undefined;
  expect(
    (await call('POST', '/api/individu/confirmOperation', { listOperations: ['ARBITRAGE'] })).json().numeroOperation,
  ).toBe(2);
});

test('an order stands in the list and the journal, and can be cancelled until it is booked', async () => {
  const { call, order } = await start();
  const { referenceOperation } = (await order(10)).json();
  const list = async (query: string) =>
    (await call('GET', `/api/individu/operations${query}`)).json().operationsIndividuelles.length;
  expect([await list(''), await list('?typeOI=ARB&statut=FIN_SAISIE,VALIDE'), await list('?typeOI=SOUS')]).toEqual([
    1, 1, 0,
  ]);
  expect((await call('DELETE', `/api/operation/${referenceOperation}`)).statusCode).toBe(200);
  expect((await call('DELETE', `/api/operation/${referenceOperation}`)).statusCode).toBe(409);
  expect((await call('GET', `/api/operation/${referenceOperation}`)).json().statut).toBe('ANNULE');
  expect((await call('GET', '/api/individu/evenements?categoriePortail=OPERATION')).json().evenementsDto).toHaveLength(
    2,
  );
});

test('what is asked for without a proof, and repeated at once, is one request; asked for again it is another one', async () => {
  const { call, demo } = await start();
  const { idSousMotif } = REFERENTIELS.find(({ codeSousMotif }) => codeSousMotif === 'GED_TRSF_VEK_PER_PERCOL')!;
  const depart = Date.now();
  const demander = async (secondes: number) => {
    vi.spyOn(Date, 'now').mockReturnValue(depart + secondes * 1_000);
    return (await call('POST', `/api/individu/transfert/${idSousMotif}`, {})).statusCode;
  };
  // Savings from two banks, without any paper yet.
  expect([await demander(0), await demander(1), await demander(20)]).toEqual([200, 200, 200]);
  expect(demo.savers.get(LOGIN)!.demandes).toHaveLength(2);
});
