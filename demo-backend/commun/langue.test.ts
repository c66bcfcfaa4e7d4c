/*
 * Checks which language a reader gets, by sending requests through `app.inject` to a server made
 * for the test, with an `accept-language` header. Three tests open a session straight on `demo`
 * and pass its token, so no login page is involved. JSON answers are put into English by the
 * `preSerialization` hook of `traduireReponses`, and the address under `/public/translations/`
 * shows where that hook stands back. The last test needs no server: it runs names from `SAVERS`
 * through `traduire` directly.
 */
import { expect, test } from 'vitest';
import type { LigneFonds } from '../../src/app/core/divep/divep.model.ts';
import type { Message } from '../courrier/messages.ts';
import { SAVERS } from '../savers/index.ts';
import { createServer } from '../server.ts';
import { traduire } from './langue.ts';

test('who reads English finds no French in letters, news, messages and alerts', async () => {
  const { app, demo } = await createServer();
  const lues = new Map<string, string>();
  for (const login of Object.keys(SAVERS)) {
    const headers = { 'x-quor-authorization': demo.openSession(login).token, 'accept-language': 'en-GB' };
    const lire = async (url: string) => {
      const answer = await app.inject({ url, headers });
      // The raw body is kept, so the search covers every member of the answer. The login in the
      // key stops one saver's answers from overwriting another's, and tells which one failed.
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
  // Whole words only: the lookbehind lets "times" and "rendez-vous" pass, although they end in
  // "mes" and "vous", while "Vos" is caught.
  const francaises = [...lues].filter(([, body]) => /(?<![-\w])(vous|votre|vos|nous|mes|les|une)\b/i.test(body));
  expect(francaises).toEqual([]);
  // Empty or refused answers would hold no French either; this sentence proves that real content
  // was read.
  expect([...lues.values()].join()).toContain('Beware of fake advisers');
});

test('French texts stay French in an English browser', async () => {
  const { app } = await createServer();
  const lire = async (langue: string) =>
    (await app.inject({ url: '/public/translations/fr-FR/rachat', headers: { 'accept-language': langue } })).json();
  expect(await lire('en-GB')).toEqual(await lire('fr-FR'));
});

test('who reads English gets mail, codes, PDF files, pictures and refusals in English', async () => {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession('12345678').token, 'accept-language': 'en-GB' };
  await app.inject({ method: 'POST', url: '/public/passwordPerdu', headers, payload: { login: '12345678' } });
  await app.inject({ method: 'PUT', url: '/api/individu/majEmail?email=camille@exemple.fr', headers });
  const textes = [...demo.memory<Message>('messages').values()].map(({ texte }) => texte);
  // Two requests leave three messages. A map keeps the order of insertion, so both their number
  // and their order count here.
  expect(textes).toEqual([
    expect.stringMatching(/^Choose a password: http/),
    expect.stringMatching(/^Choose a password: http/),
    expect.stringMatching(/^Your code to change your email address: \d+$/),
  ]);

  const lire = async (url: string) => (await app.inject({ url, headers })).body;
  // PDF writes its strings between parentheses, hence those in the expected text.
  expect(await lire('/public/external/fiscalite_pdf?locale=en-GB')).toContain(
    '(Taxes on employee savings, PERCO and PER collectif)',
  );
  expect(await lire('/public/resource/image/banniere-zelb.svg')).toContain('Estimate your loan');
  const [plan] = JSON.parse(await lire('/api/individu/dispositifs')).listPositionsSalarieDispositifsDto;
  // `libelleFonds` comes from an answer to the English reader, so the document and the refusal
  // below must name the fund in the same words.
  const [{ idFonds, libelleFonds, urlFicheFonds }] = plan.positionsSalarieFondsDto;
  expect(await lire(urlFicheFonds)).toContain(`(${libelleFonds}: key information document)`);
  const { idDispositif, idEntreprise: idEnt } = plan;
  const instruction = { idDispositif, idEnt, idFonds, nbParts: 1e6, montant: 1e6, avoirs: 'DISPO' };
  const payload = { type: 'PARTIEL', avoirs: 'DISPO', instructions: [instruction] };
  const retrait = await app.inject({ method: 'POST', url: '/api/individu/rachats', headers, payload });
  expect(retrait.json()).toEqual({ message: `You can't withdraw that much from ${libelleFonds}.` });

  // Set on the record that the server itself reads, which spares sending five questionnaires
  // first.
  demo.savers.get('12345678')!.individu.nbPcoMifDateDuJour = 5;
  const refus = await app.inject({ method: 'PUT', url: '/api/individu/profilRisque', headers, payload: {} });
  expect(refus.json()).toEqual({ message: 'You have already answered 5 times today.' });
});

test('who reads English gets the names of what advice invests in, and its codes as they are', async () => {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession('46813579').token, 'accept-language': 'en-GB' };
  const [fonds] = (await app.inject({ url: '/api/fonds/repartitionDivEp?listeId=103', headers })).json();
  const lignes: LigneFonds[] = fonds.repartitionFondsDivEp;
  const codes = lignes.filter(({ type }) => type === 'CLASSES_ACTIFS').map(({ codeType }) => codeType);
  // The hook leaves members whose name begins with "code" alone, so `codeType` stays French while
  // `libelleType` is translated.
  expect(codes).toEqual(['Monetaires', 'Obligations', 'Actions']);
  expect(lignes.map(({ libelleType }) => libelleType)).toContain('Health care');
});

test('the parts of a contract have English names, and so have payments that no text names', () => {
  const noms = Object.values(SAVERS).flatMap(({ operationsPer = [] }) =>
    operationsPer.flatMap(({ versement, arbitrage }) => [
      (versement ?? arbitrage)?.gestionFinanciere?.libelleCompartiment,
      versement?.codeTypeVersement === 'PRM' ? versement.libelleTypeVersement : undefined,
    ]),
  );
  const connus = [...new Set(noms.filter((nom) => nom !== undefined))];
  expect(connus.length).toBeGreaterThan(2);
  // `traduire` gives the French back when it knows no English, so a name that comes out unchanged
  // has none. One spelled alike in both languages would be listed too.
  expect(connus.filter((nom) => traduire('en-GB', nom) === nom)).toEqual([]);
});
