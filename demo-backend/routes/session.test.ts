import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { digitsOfKeypad } from '../acces/passwords.ts';
import type { Message } from '../courrier/messages.ts';
import { createServer } from '../server.ts';

const LOGIN = '12345678';
const PASSWORD = '049527';

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue());
afterEach(() => void vi.useRealTimers());

async function start() {
  const { app, demo } = await createServer();
  const post = (url: string, payload: object, token?: string, method: 'POST' | 'PUT' = 'POST') =>
    app.inject({ method, url, payload, headers: token ? { 'x-quor-authorization': token } : {} });
  /** Presses the digits on a new keypad. */
  const typed = async (digits: string) => {
    const { id } = (await app.inject('/public/virtualKeyboard')).json();
    const keys = digitsOfKeypad(demo, id)!;
    return { id, positions: [...digits].map((digit) => keys.indexOf(digit)).join('') };
  };
  const login = async (digits = PASSWORD, username = LOGIN, code?: string) => {
    const { id, positions } = await typed(digits);
    return post('/public/login/virtualKeyboard', { username, password: positions, idKeyboard: id, code });
  };
  const lastCode = async () => ((await app.inject('/demo/codes')).json() as Message[]).at(-1)!.code;
  return { app, demo, post, typed, login, lastCode };
}

test('opens a session by the positions on its keypad, and blocks after three failures', async () => {
  const { app, login } = await start();
  const answer = await login();
  expect(answer.json()).toMatchObject({ login: LOGIN, agentCloneur: false });
  expect(answer.headers['x-secure-pwd']).toBeUndefined();

  for (let i = 0; i < 3; i++) expect((await login('000000')).statusCode).toBe(403);
  expect((await app.inject(`/public/login/echecs?login=${LOGIN}`)).json()).toEqual({ nbEchecs: 3 });
  expect((await login()).statusCode).toBe(403);
});

test('a keypad that was drawn a quarter of an hour ago is forgotten: the right password is wrong on it', async () => {
  const { post, typed } = await start();
  vi.useFakeTimers({ toFake: ['Date'] });
  const { id: idKeyboard, positions: password } = await typed(PASSWORD);
  const essayer = async (minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000);
    return (await post('/public/login/virtualKeyboard', { username: LOGIN, password, idKeyboard })).statusCode;
  };
  expect([await essayer(14), await essayer(1)]).toEqual([200, 403]);
});

test('asks for the code that it sent', async () => {
  const { demo, login, lastCode } = await start();
  demo.putSaver(LOGIN, { connexion: { codeSms: true, motDePasseASecuriser: true } });
  const asked = await login();
  expect(asked.statusCode).toBe(428);
  expect(asked.json().message).toMatch(/\*78$/);
  expect((await login(PASSWORD, LOGIN, 'wrong')).statusCode).toBe(403);
  const opened = await login(PASSWORD, LOGIN, await lastCode());
  expect(opened.statusCode).toBe(200);
  expect(opened.headers['x-secure-pwd']).toBe('MUST_SECURE');
});

test('a code of the login that was read while another one was sent counts, once', async () => {
  const { demo, login, lastCode } = await start();
  demo.putSaver(LOGIN, { connexion: { codeSms: true } });
  await login();
  const premier = await lastCode();
  await login();
  expect((await login(PASSWORD, LOGIN, premier)).statusCode).toBe(200);
  // A browser repeats by itself a login whose answer was lost.
  for (let fois = 0; fois < 3; fois++) expect((await login(PASSWORD, LOGIN, premier)).statusCode).toBe(428);
  expect((await login(PASSWORD, LOGIN, await lastCode())).statusCode).toBe(200);
});

test('the third wrong current password ends the session, also one that the first has opened', async () => {
  const { app, login, post } = await start();
  const changer = async (oldPassword: string, token: string) =>
    (await post('/api/changerMotDePasse', { oldPassword, newPassword: '314159' }, token, 'PUT')).statusCode;
  const premiere = (await login()).json().token;
  expect([await changer('1', premiere), await changer('2', premiere)]).toEqual([403, 403]);
  const { generatedToken } = (await post('/api/sso/token', {}, premiere)).json();
  const { token } = (await app.inject(`/public/sso/${generatedToken}`)).json();
  expect(await changer('3', token)).toBe(401);
  const session = await app.inject({ url: '/public/session', headers: { 'x-quor-authorization': token } });
  expect(session.json()).toEqual({ isAuthenticated: false });
});

test('a new number or address that was never confirmed gets no code of a login, and no way back', async () => {
  const { demo, login, post } = await start();
  const { token } = (await login()).json();
  demo.putSaver(LOGIN, { connexion: { codeSms: true } });
  await post('/api/individu/majTelPortable?telPortable=%2B33699999999', {}, token, 'PUT');
  await post('/api/individu/majEmail?email=autre@exemple.fr', {}, token, 'PUT');
  expect((await login()).json().message).toMatch(/\*78$/);
  const sentTo = (await post('/public/passwordPerdu', { login: LOGIN })).json();
  expect(sentTo).toEqual({ email: 'c***@exemple.fr', telPortable: expect.stringMatching(/78$/) });
});

test('lets an advisor act for a saver, also one who has died', async () => {
  const { demo, login, post } = await start();
  demo.savers.get(LOGIN)!.individu.oppositionIndividu = 'Decede';
  expect((await login()).statusCode).toBe(406);

  const advisor = { username: 'GDURAND', password: '271828' };
  expect((await post('/public/login?loginCloneur=00000000', advisor)).statusCode).toBe(403);
  expect((await post(`/public/login?loginCloneur=${LOGIN}`, { ...advisor, username: LOGIN })).statusCode).toBe(403);
  const { token, agentCloneur } = (await post(`/public/login?loginCloneur=${LOGIN}`, advisor)).json();
  expect(agentCloneur).toBe(true);
  expect((await post('/api/session/logout', {}, token)).statusCode).toBe(200);
  expect((await post('/api/session/logout', {}, token)).statusCode).toBe(401);
});

test('the record tells when the saver logged in before, whatever an advisor does', async () => {
  const { app, login, post } = await start();
  const visite = async (token: string) => {
    const { individuUserDto } = (
      await app.inject({ url: '/api/individu', headers: { 'x-quor-authorization': token } })
    ).json();
    return individuUserDto.dtAvantDerConnexionUtilisateur;
  };
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-07-01T22:30:15Z') });
  await login();
  vi.setSystemTime(new Date('2027-07-05T09:00:00Z'));
  const advisor = { username: 'GDURAND', password: '271828' };
  await post(`/public/login?loginCloneur=${LOGIN}`, advisor);
  vi.setSystemTime(new Date('2027-07-06T09:00:00Z'));
  const { token } = (await login()).json();
  // Late in the evening of the day before, on a clock in London.
  expect(await visite(token)).toBe('2027-07-02T00:30:15.000+0100');
  const { generatedToken } = (await post('/api/sso/token', {}, token)).json();
  const ailleurs = (await app.inject(`/public/sso/${generatedToken}`)).json();
  expect(await visite(ailleurs.token), 'the same visit').toBe('2027-07-02T00:30:15.000+0100');
});

test('a token for another site opens one session', async () => {
  const { app, login, post } = await start();
  const { token } = (await login()).json();
  const { generatedToken } = (await post('/api/sso/token', {}, token)).json();
  expect((await app.inject(`/public/sso/${generatedToken}`)).json().login).toBe(LOGIN);
  expect((await app.inject(`/public/sso/${generatedToken}`)).statusCode).toBe(403);
  expect((await app.inject(`/public/sso/${token}?loginClone=${LOGIN}`)).statusCode).toBe(403);

  const advisor = await post(`/public/login?loginCloneur=${LOGIN}`, { username: 'GDURAND', password: '271828' });
  const handOff = (await post('/api/sso/token', {}, advisor.json().token)).json();
  expect((await app.inject(`/public/sso/${handOff.generatedToken}`)).json()).toMatchObject({
    agentCloneur: true,
    permissions: advisor.json().permissions,
  });
});

test('the token of the benefits portal names the saver once, and opens nothing', async () => {
  const { app, login, post } = await start();
  const { token } = (await post(`/demo/savers/${LOGIN}/portail`, {})).json();
  expect((await app.inject(`/public/sso/${token}`)).statusCode).toBe(403);
  expect((await app.inject(`/public/benify/${token}`)).json()).toEqual({ login: LOGIN });
  expect((await app.inject(`/public/benify/${token}`)).statusCode).toBe(404);
  const { generatedToken } = (await post('/api/sso/token', {}, (await login()).json().token)).json();
  expect((await app.inject(`/public/benify/${generatedToken}`)).statusCode).toBe(404);
});

test.each([
  ['314159', 200],
  ['12345', 417],
  ['111111', 406],
  ['345678', 406],
  [PASSWORD, 409],
])('answers the new password %s with %i', async (digits, status) => {
  const { login, post, typed } = await start();
  const { token } = (await login()).json();
  const old = await typed(PASSWORD);
  const chosen = await typed(digits);
  const change = {
    oldPassword: old.positions,
    idKeyboardOld: old.id,
    newPassword: chosen.positions,
    idKeyboardNew: chosen.id,
  };
  expect((await post('/api/changerMotDePasse', change, token, 'PUT')).statusCode).toBe(status);
  expect((await login(digits)).statusCode).toBe(status === 200 || digits === PASSWORD ? 200 : 403);
});

test('a new password ends all that was opened with the former one, but for advisors and who chooses it', async () => {
  const { app, demo, login, post } = await start();
  const isOuverte = async (token: string) => {
    const headers = { 'x-quor-authorization': token };
    return (await app.inject({ url: '/public/session', headers })).json().isAuthenticated;
  };
  const AUTRE = '23456781';
  const [sienne, ailleurs, conseiller, voisin] = [
    (await login()).json().token,
    (await login()).json().token,
    demo.openSession(LOGIN, 'GDURAND').token,
    demo.openSession(AUTRE).token,
  ];
  const bio = {
    uuid: 'telephone',
    token: (await post('/api/bio/token', { uuid: 'telephone' }, ailleurs)).json().token,
  };
  await post('/api/individu/compteLie', { username: LOGIN, password: PASSWORD }, voisin);
  const { generatedToken } = (await post('/api/sso/token', {}, ailleurs)).json();
  await post('/public/passwordPerdu', { login: LOGIN });
  const [{ code: lien }] = ((await app.inject('/demo/codes')).json() as Message[]).slice(-1);

  const change = { oldPassword: PASSWORD, newPassword: '314159' };
  expect((await post('/api/changerMotDePasse', change, sienne, 'PUT')).statusCode).toBe(200);
  expect(await Promise.all([sienne, ailleurs, conseiller, voisin].map(isOuverte))).toEqual([true, false, true, true]);
  expect((await post('/public/bio/authenticate', bio)).statusCode).toBe(403);
  expect((await post(`/api/sso/compteLie/${LOGIN}/token`, {}, voisin)).statusCode).toBe(403);
  expect((await app.inject(`/public/sso/${generatedToken}`)).statusCode).toBe(403);
  expect((await post('/public/resetPassword', { token: lien, newPassword: '271828' })).statusCode).toBe(410);
  const { token } = (await login('314159')).json();
  await post('/public/passwordPerdu', { login: LOGIN });
  const [{ code }] = ((await app.inject('/demo/codes')).json() as Message[]).slice(-1);
  await post('/public/resetPassword', { token: code, newPassword: '271828' });
  expect(await Promise.all([sienne, token, conseiller].map(isOuverte)), 'by the mailed link').toEqual([
    false,
    false,
    true,
  ]);
});

test('sends the way to a new password to each address that it names', async () => {
  const { app, demo, post } = await start();
  const envoyer = async (individuProfilDto: object) => {
    Object.assign(demo.savers.get(LOGIN)!.individu.individuProfilDto, individuProfilDto);
    const connus = ((await app.inject('/demo/codes')).json() as Message[]).length;
    const { email, telPortable } = (await post('/public/passwordPerdu', { login: LOGIN })).json();
    const partis = ((await app.inject('/demo/codes')).json() as Message[]).slice(connus);
    return [!!telPortable, !!email, partis.map(({ canal }) => canal)];
  };
  expect(await envoyer({})).toEqual([true, true, ['SMS', 'mail']]);
  expect(await envoyer({ telPortable: '' })).toEqual([false, true, ['mail']]);
  expect(await envoyer({ email: '' })).toEqual([false, false, []]);
});

test('brings back a lost password by mail or by post, once each', async () => {
  const { login, post, lastCode } = await start();
  expect((await post('/public/passwordPerdu', { login: LOGIN })).json().email).toBe('c***@exemple.fr');
  const reset = { token: await lastCode(), newPassword: '314159' };
  expect((await post('/public/resetPassword', reset)).statusCode).toBe(200);
  expect((await post('/public/resetPassword', reset)).statusCode).toBe(410);
  await post('/public/passwordPerdu', { login: LOGIN });
  const link = { token: await lastCode() };
  expect((await post('/public/resetPassword/verification', link)).statusCode).toBe(200);
  expect((await login('314159')).statusCode).toBe(200);
  expect((await post('/public/resetPassword/verification', link)).statusCode).toBe(410);

  const home = { login: LOGIN, codePostal: '75001', telPortable: '' };
  expect((await post('/public/passwordPerdu/identification', { ...home, codePostal: '1' })).statusCode).toBe(404);
  const letter = (await post('/public/passwordPerdu/identification', home)).json();
  expect((await post('/public/passwordPerdu/courrier', letter)).statusCode).toBe(200);
  const password = await lastCode();
  expect((await post('/public/passwordPerdu/courrier', letter)).statusCode, 'repeated by the browser').toBe(200);
  const opened = await login(password);
  expect(opened.headers['x-secure-pwd']).toBe('MUST_SECURE');
});

test('mailed links lead to the site of the setting, whatever the call says', async () => {
  const { app, demo } = await start();
  const headers = { host: 'pel.ailleurs.example', origin: 'https://ailleurs.example' };
  for (const [url, payload] of [
    ['/public/passwordPerdu', { login: LOGIN }],
    ['/public/loginPerdu', { userMail: 'camille.martin@exemple.fr', urlSite: 'https://ailleurs.example/' }],
  ] as const)
    await app.inject({ method: 'POST', url, payload, headers });
  const adresses = [...demo.memory<Message>('messages').values()].map(({ texte }) => texte.split(' : ')[1]);
  const site = String.raw`^http://pel\.localhost:\d+/#/connexion`;
  const motDePasse = expect.stringMatching(`${site}/pwd-reset/[^/]+$`);
  const identifiant = expect.stringMatching(`${site}/login-recovery\\?token=[^/]+$`);
  expect(adresses).toEqual([motDePasse, motDePasse, identifiant]);
});

test('shows a lost identifier only to the owner of the mailbox', async () => {
  const { post, lastCode } = await start();
  const camille = { nom: 'MARTIN', prenom: 'camille', codePostal: '75001' };
  expect((await post('/public/loginPerdu/identification', { ...camille, nom: 'X' })).statusCode).toBe(404);
  expect((await post('/public/loginPerdu/identification', camille)).json()).toEqual({});
  expect(await lastCode()).toBe(LOGIN);

  const mail = { userMail: 'camille.martin@exemple.fr', urlSite: '#/connexion/login-recovery', langSite: 'fr' };
  await post('/public/loginPerdu', mail);
  const found = await post('/public/loginPerdu/identification', { ...camille, token: await lastCode() });
  expect(found.json()).toEqual({ login: LOGIN });
});
