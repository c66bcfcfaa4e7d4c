import { expect, test } from 'vitest';
import { SAVERS } from './savers/index.ts';
import { createServer } from './server.ts';

test('who reads English finds no French in letters, news, messages and alerts', async () => {
  const { app, demo } = await createServer();
  const lues = new Map<string, string>();
  for (const login of Object.keys(SAVERS)) {
    const headers = { 'x-quor-authorization': demo.openSession(login).token, 'accept-language': 'en-GB' };
    const lire = async (url: string) => {
      const answer = await app.inject({ url, headers });
      lues.set(`${login} ${url}`, answer.body);
      return answer.json();
    };
    await lire('/api/individu/bulletinsOptions');
    await lire('/api/alertes/acquittables');
    await lire('/api/alertes?categories=ARBITRAGE_ACCUEIL_ALERTE');
    const { list } = await lire('/api/egain/smb/messages?boite=received&page=1');
    for (const { emaildata } of list) await lire(`/api/egain/smb/message/${emaildata.activityid}`);
    for (const { id } of await lire('/api/messagerie/news')) await lire(`/api/messagerie/news/${id}`);
  }
  const francaises = [...lues].filter(([, body]) => /(?<![-\w])(vous|votre|vos|nous|mes|les|une)\b/i.test(body));
  expect(francaises).toEqual([]);
  expect([...lues.values()].join()).toContain('Beware of fake advisers');
});

test('French texts stay French in an English browser', async () => {
  const { app } = await createServer();
  const lire = async (langue: string) =>
    (await app.inject({ url: '/public/translations/fr-FR/rachat', headers: { 'accept-language': langue } })).json();
  expect(await lire('en-GB')).toEqual(await lire('fr-FR'));
});
