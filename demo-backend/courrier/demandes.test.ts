import { afterEach, expect, test, vi } from 'vitest';
import { jour } from '../commun/jours.ts';
import { DEBLOCAGES_CONTRAT } from '../reglages/referentiel.ts';
import { toPdf } from '../routes/demandes.ts';
import { SAVERS } from '../savers/index.ts';
import { createServer } from '../server.ts';
import { demandesOf, openDemande } from './demandes.ts';

afterEach(() => vi.restoreAllMocks());

const DEMANDES = {
  rente: { canal: 'INTERNET', flagReversion: false, flagResFisc: false, flagAdherentCfe: false },
  rachat: {
    canal: 'INTERNET',
    idCasDeblocage: DEBLOCAGES_CONTRAT[0].idSousMotif,
    dateMotif: jour(-9).split('-').reverse().join('/'),
  },
};

test.each([
  ['rente', 'rachat'],
  ['rachat', 'rente'],
] as const)('a contract is paid out once: after "%s", "%s" is refused', async (...demandes) => {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession('23456781').token };
  const reponses = [];
  for (const nom of demandes) {
    const url = `/api/individu/per/7001/A-551/${nom}`;
    reponses.push((await app.inject({ method: 'POST', url, headers, payload: DEMANDES[nom] })).statusCode);
  }
  expect(reponses).toEqual([200, 412]);
});

test('a request never gets the number of one that is over: its withdrawal still has it', () => {
  const saver = structuredClone(SAVERS['83456712']);
  saver.operations![0].referenceDS = 'DS-1000';
  saver.demandes = [];
  openDemande(saver, { dateRetraite: {} });
  expect(demandesOf(saver)[0].referenceDS).not.toBe('DS-1000');
});

test.each([
  ['Y', 2],
  ['N', 1],
])('a change of name asks for the documents that its form does: "%s", %i', (valeur, nombre) => {
  const saver = structuredClone(SAVERS['12345678']);
  saver.parametres = { 'ACTIVATON-MAJ-NOM-PRENOM-2-PIECES-JUSTIF': valeur };
  expect(openDemande(saver, { etatCivil: {} }).activites[0].piecesJustif).toHaveLength(nombre);
});

test('the link to a document serves again while it is read, and no more half an hour later', async () => {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession('12345678').token };
  const { token } = (await app.inject({ url: '/api/individu/pret/attestation/jetonDownload', headers })).json();
  const lire = () =>
    app.inject({ url: `/public/telechargement/${token}/pret.pdf`, headers: { 'accept-language': 'en-GB' } });
  const lu = await lire();
  expect(lu.headers['content-type']).toBe('application/pdf');
  expect((await lire()).rawPayload).toEqual(lu.rawPayload);
  const plusTard = Date.now() + 30 * 60_000;
  vi.spyOn(Date, 'now').mockReturnValue(plusTard);
  expect(await lire()).toMatchObject({ statusCode: 410, body: 'This link is no longer valid.' });
});

test.each([
  ['fr-FR', 'Relevé annuel.pdf', 'frais.pdf'],
  ['en-GB', 'Annual statement.pdf', 'fees.pdf'],
])('a document is saved under a name that its reader understands: %s', async (langue, releve, frais) => {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession('12345678').token, 'accept-language': langue };
  const get = async (url: string) => (await app.inject({ url, headers })).json();
  expect(await get('/api/individu/document/RELEVE')).toMatchObject({ filename: releve });
  expect(await get('/api/entreprise/501/documents?type=CONDITIONTARIFAIRE')).toMatchObject([{ nomFichier: frais }]);
});

test('a document shows the euro sign and the apostrophe', () => {
  expect(toPdf('L’an dernier : 10 €').toString('latin1')).toContain('(L\x92an dernier : 10 \x80)');
});
