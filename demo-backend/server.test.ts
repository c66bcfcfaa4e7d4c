import { afterEach, expect, test, vi } from 'vitest';
import { createServer } from './server.ts';

afterEach(() => void vi.restoreAllMocks());

test('answers under /api only with a living session', async () => {
  const { app, demo } = await createServer();
  const ask = (token?: string) =>
    app.inject({ url: '/api/individu', headers: token ? { 'x-quor-authorization': token } : {} });

  expect((await ask()).statusCode).toBe(401);
  expect((await ask('a.b.c')).statusCode).toBe(401);
  expect((await ask(demo.openSession('12345678', undefined, -1).token)).statusCode).toBe(401);
  expect((await ask(demo.openSession('12345678').token)).json().prenom).toBe('Camille');
});

test('a session ends an hour after its last call, however long ago the login was', async () => {
  const { app, demo } = await createServer();
  const { token } = demo.openSession('12345678');
  const depart = Date.now();
  /** Minutes after the login. */
  const ask = async (minutes: number) => {
    vi.spyOn(Date, 'now').mockReturnValue(depart + minutes * 60_000);
    return (await app.inject({ url: '/api/individu', headers: { 'x-quor-authorization': token } })).statusCode;
  };
  expect([await ask(59), await ask(118), await ask(179)]).toEqual([200, 200, 401]);
});

test("a delivered page opens without the session of the site, and no cache keeps what is a saver's", async () => {
  const { app, demo } = await createServer();
  const headersOf = async (url: string) =>
    (await app.inject({ url, headers: { 'x-quor-authorization': demo.openSession('12345678').token } })).headers;

  for (const page of ['/public/resource/image/banniere-zelb.svg', '/public/external/cgu'])
    expect(await headersOf(page)).toMatchObject({
      'x-content-type-options': 'nosniff',
      'content-security-policy': 'sandbox allow-popups',
    });
  expect(await headersOf('/public/external/choix_placement_pdf')).not.toHaveProperty('content-security-policy');
  for (const own of ['/api/individu', '/public/sso/any', '/public/telechargement/any/releve.pdf'])
    expect(await headersOf(own)).toMatchObject({ 'cache-control': 'no-store' });
  expect(await headersOf('/public/theme')).not.toHaveProperty('cache-control');
});

test('behind a web server, each edition answers under its own name and with https', async () => {
  const { app } = await createServer();
  const headers = { host: 'pel.vek.example', 'x-forwarded-proto': 'https' };
  const { tcc, baseUrlCms } = (await app.inject({ url: '/public/configuration', headers })).json();
  expect([tcc, baseUrlCms]).toEqual(['pel', 'https://pel.vek.example/public/cms/pel']);
});

test('fails on demand, once or always, and lists what it received', async () => {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession('12345678').token };
  await app.inject({
    method: 'POST',
    url: '/demo/faults',
    payload: { path: '/api/individu$', status: 500, once: true },
  });

  expect((await app.inject({ url: '/api/individu', headers })).statusCode).toBe(500);
  expect((await app.inject({ url: '/api/individu', headers })).statusCode).toBe(200);
  expect((await app.inject({ url: '/demo/requests' })).json()).toHaveLength(2);
});

test('answers late and in another order when asked to, the same one each time', async () => {
  const { app } = await createServer();
  const order = async (seed: string) => {
    await app.inject({ method: 'POST', url: '/demo/reset' });
    await app.inject({ method: 'PUT', url: '/demo/late', payload: { from: 0, to: 300, seed } });
    const answered: number[] = [];
    await Promise.all(
      [0, 1, 2, 3].map(async (i) => {
        await app.inject({ url: `/public/rien/${i}` });
        answered.push(i);
      }),
    );
    return answered;
  };
  // What these seeds draw is far enough apart for a busy machine.
  const orders = [await order('y'), await order('x'), await order('d')];
  expect(new Set(orders.map(String)).size).toBeGreaterThan(1);
  expect(await order('y')).toEqual(orders[0]);
});

test('an answer that is held back comes with the repair; what it is about was done at once', async () => {
  const { app, demo } = await createServer();
  const { token } = demo.openSession('12345678');
  demo.faults.push({ path: 'session/logout', delay: 60_000, done: true });
  const headers = { 'x-quor-authorization': token };
  const answer = Promise.resolve(app.inject({ method: 'POST', url: '/api/session/logout', headers }));
  await vi.waitFor(() => expect(demo.session(token)).toBeUndefined());
  demo.repair();
  expect((await answer).statusCode).toBe(200);
});
