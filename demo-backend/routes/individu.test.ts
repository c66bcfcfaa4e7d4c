import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Demande } from '../../src/app/core/demandes/demandes.model.ts';
import type { OperationCode } from '../../src/app/core/individu/coordonnees.service.ts';
import type { IbanDto, Mandat } from '../../src/app/core/individu/individu.model.ts';
import type { Message } from '../courrier/messages.ts';
import { createServer } from '../server.ts';

const LOGIN = '12345678';

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue());
afterEach(() => void vi.useRealTimers());

async function start() {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession(LOGIN).token };
  const call = async (method: 'GET' | 'POST' | 'PUT' | 'DELETE', url: string, payload?: object, autres = headers) =>
    app.inject({ method, url, payload, headers: autres });
  const messages = async () => (await app.inject('/demo/codes')).json() as Message[];
  const ouvrir = async (operation: OperationCode = 'MAJ_COORD_BANCAIRE') => {
    const { idEvenement } = (
      await call('POST', '/api/individu/confirmOperation', { listOperations: [operation] })
    ).json();
    const { code } = (await messages()).at(-1)!;
    return { securityType: 'sms', code, codeVerify: idEvenement };
  };
  /** A change with the code that was sent for it. */
  const prouver = async (url: string, change: object, operation?: OperationCode) =>
    call('PUT', url, { ...change, ...(await ouvrir(operation)) });
  const individu = async () => (await call('GET', '/api/individu')).json();
  const demandes = async (): Promise<Demande[]> => (await call('GET', '/api/demandes')).json().demandes;
  return { demo, call, messages, ouvrir, prouver, individu, demandes };
}

const IBANS = ['FR7630006000011234567890189', 'FR1420041010050500013M02606'];
const ADRESSE = { voie: '1 Main Street', ville: 'Boston', pays: 'ETATS-UNIS', canalMaj: 'INTERNET' };

test.each([
  {
    url: '/api/individu/adresse',
    operation: 'MAJ_COORD_POSTALE' as const,
    change: ADRESSE,
    shown: { adressePrincipaleDto: { voie: '1 Main Street', pays: 'ETATS-UNIS', paysIso3: 'USA', estNPAI: 'N' } },
    kind: 'adresseIndividu',
    papers: ['JUSTIFICATIF_DOMICILE'],
  },
  {
    url: '/api/individu/etatCivil',
    operation: 'MAJ_ETAT_CIVIL' as const,
    change: { civilite: 'M', nom: 'Durand', prenom: 'Camille' },
    shown: { civilite: 'Monsieur', nom: 'Durand' },
    kind: 'etatCivil',
    papers: ['CARTE_IDENTITE', 'ACTE_NAISSANCE'],
  },
  {
    url: '/api/individu/donneesFiscales',
    operation: 'MAJ_OFAC' as const,
    change: { villeNaissance: 'Rome', codePaysNaissance: 'ITA', nationalite: 'ITA' },
    shown: { villeNaissance: 'Rome', nationalite: 'ITA', dtNaissance: '1984-05-17T00:00:00.000+0100' },
    kind: 'fiscalIndividu',
    papers: ['CARTE_IDENTITE'],
  },
  {
    url: '/api/individu/iban',
    operation: 'MAJ_COORD_BANCAIRE' as const,
    change: { iban: 'FR7630006000011234567890189', bic: 'AGRIFRPP', type: 'VIR' },
    shown: { ibanDto: [{ flux: 'VIR', codeBic: 'AGRIFRPP' }] },
    kind: 'ibanVirement',
    papers: ['RIB', 'CARTE_IDENTITE'],
  },
])(
  'a change of $kind shows at once, and goes with its request',
  async ({ url, operation, change, shown, kind, papers }) => {
    const { call, prouver, individu, demandes } = await start();
    const before = await individu();
    expect((await prouver(url, change, operation)).statusCode).toBe(200);
    expect(await individu()).toMatchObject(shown);
    const [demande] = await demandes();
    expect(demande).toMatchObject({
      statut: 'INIT',
      activites: [{ [kind]: {}, piecesJustif: papers.map((codePiece) => ({ codePiece, statut: 'Attendu' })) }],
    });
    expect(demande).not.toHaveProperty('avant');

    expect((await call('DELETE', `/api/demande/${demande.id}`)).statusCode).toBe(200);
    expect(await individu()).toEqual(before);
    expect(await demandes()).toEqual([]);
  },
);

test('of two changes that cross, the one whose proof was opened last holds', async () => {
  const { call, ouvrir, prouver, individu, demandes } = await start();
  const before = await individu();
  const changer = async (iban: string, type: string, preuve: object) =>
    (await call('PUT', '/api/individu/iban', { iban, bic: 'AGRIFRPP', type, ...preuve })).statusCode;
  const getComptes = async () =>
    Object.fromEntries((await individu()).ibanDto.map(({ flux, iban }: IbanDto) => [flux, iban.slice(-3)]));
  const [premiere, deuxieme, troisieme] = [await ouvrir(), await ouvrir(), await ouvrir()];
  expect(await changer(IBANS[1], 'VIR', deuxieme)).toBe(200);
  expect(await changer(IBANS[0], 'TOUS', premiere)).toBe(412);
  expect(await changer(IBANS[0], 'TOUS', troisieme)).toBe(200);
  expect(await getComptes()).toEqual({ VIR: '189', PREL: '189' });

  // The newer request has taken the place of the older one.
  expect((await demandes()).map(({ activites: [{ ibanVirement }] }) => !!ibanVirement)).toEqual([true, false]);
  const quatrieme = await ouvrir();
  await prouver('/api/individu/iban', { iban: IBANS[1], bic: 'AGRIFRPP', type: 'PREL' });
  for (const { id } of await demandes()) await call('DELETE', `/api/demande/${id}`);
  expect((await individu()).ibanDto).toEqual(expect.arrayContaining(before.ibanDto));
  expect(await changer(IBANS[0], 'PREL', quatrieme)).toBe(412);
  // A change of the other account does not count as a second one.
  expect(await changer(IBANS[0], 'VIR', quatrieme)).toBe(200);
});

test.each<[string, { payeurVvp?: string; mandatDto?: Mandat }, number]>([
  ['no account was there before', {}, 412],
  ['the employer pays', { payeurVvp: 'Entreprise' }, 200],
  ['the former account can be debited', { mandatDto: { id: 'M', statut: 'ACTIF', rum: 'R', ics: 'I' } }, 200],
])('an account that regular payments debit stays while they come: %s', async (_, { payeurVvp, mandatDto }, status) => {
  const { demo, call, prouver, individu, demandes } = await start();
  const saver = demo.savers.get(LOGIN)!;
  const [{ idDispositif, idEntreprise }] = saver.plans;
  const ancien = { id: 'A', flux: 'PREL', iban: IBANS[0], codeBic: 'AGRIFRPP', statut: 'Actif', mandatDto } as const;
  saver.individu.ibanDto = mandatDto ? [ancien] : [];
  saver.entreprises = { [idEntreprise]: { parametrageVvp: { payeurVvp } } };
  await prouver('/api/individu/iban', { iban: IBANS[1], bic: 'AGRIFRPP', type: 'PREL' });
  const regulier = { idOperation: 'R', idDispositif, montantNet: 50, codeFrequence: 'M' };
  saver.versementsProgrammes = [{ ...regulier, dateProchainInvestissement: '2099-01-05T00:00:00.000+0100' }];
  const [{ id }] = await demandes();
  const [{ iban, mandatDto: mandat }] = (await individu()).ibanDto;
  expect((await call('DELETE', `/api/demande/${id}`)).statusCode).toBe(status);
  if (status === 200) return;
  expect((await individu()).ibanDto).toMatchObject([{ iban }]);
  expect((await call('DELETE', `/api/iban/mandat/${mandat.id}`)).statusCode).toBe(409);
  saver.versementsProgrammes = [];
  expect((await call('DELETE', `/api/demande/${id}`)).statusCode).toBe(200);
});

test('an account that is copied takes its papers over, and one that was checked needs none', async () => {
  const { demo, prouver, demandes } = await start();
  const changer = (type: string) => prouver('/api/individu/iban', { type, iban: IBANS[1], bic: 'AGRIFRPP' });
  const getStatuts = async () =>
    (await demandes()).map(({ activites: [{ piecesJustif }] }) => piecesJustif?.map(({ statut }) => statut).join());
  await changer('VIR');
  const [demande] = demo.savers.get(LOGIN)!.demandes!;
  Object.assign(demande, { flagUpload: true, completeLe: '2026-12-01' });
  for (const piece of demande.activites[0].piecesJustif!) piece.statut = 'Recu';
  await changer('PREL');
  expect(await getStatuts()).toEqual(['Recu,Recu', 'Recu,Recu']);
  expect(demo.savers.get(LOGIN)!.demandes![1]).toMatchObject({ flagUpload: true, completeLe: '2026-12-01' });
  // The first check is done.
  demo.savers.get(LOGIN)!.demandes!.shift();
  await changer('PREL');
  expect(await demandes()).toEqual([]);
});

const lire = (nom: string) => readFileSync(new URL(`../../e2e/documents/${nom}`, import.meta.url));

test('a request that waited for papers moves on with the last of them', async () => {
  const { demo, call, prouver, demandes } = await start();
  await prouver('/api/individu/iban', { type: 'VIR', iban: 'FR7630006000011234567890189', bic: 'AGRIFRPP' });
  const [{ id, activites }] = await demandes();
  demo.savers.get(LOGIN)!.demandes![0].statut = 'ATT_PJ';
  const [rib, identite] = activites[0].piecesJustif!.map(({ packId }) => packId);
  const envoyer = async (packId: string, contenu: BlobPart) => {
    const { idLotUpload } = (await call('POST', '/api/individu/lotUpload', {})).json();
    const papier = new FormData();
    papier.append('file', new File([contenu], 'papier.pdf'));
    papier.append('packId', packId);
    const recu = await call('POST', `/api/individu/telecharger/${idLotUpload}`, papier);
    const joint = await call('PUT', `/api/demande/${id}/attacherLotUpload?idLotUpload=${idLotUpload}`);
    const [{ statut, activites }] = await demandes();
    return [recu.statusCode, joint.statusCode, statut, ...activites[0].piecesJustif!.map((piece) => piece.statut)];
  };
  expect(await envoyer(identite, '')).toEqual([412, 404, 'ATT_PJ', 'Attendu', 'Attendu']);
  expect(await envoyer(identite, 'x'.repeat(5_000_001))).toEqual([412, 404, 'ATT_PJ', 'Attendu', 'Attendu']);
  // The first opens with a password alone. The second, like those of banks, only forbids changes.
  expect(await envoyer(identite, lire('protege.pdf'))).toEqual([412, 404, 'ATT_PJ', 'Attendu', 'Attendu']);
  expect(await envoyer(identite, lire('ouvert.pdf'))).toEqual([200, 200, 'ATT_PJ', 'Attendu', 'Recu']);
  expect(await envoyer(rib, 'x')).toEqual([200, 200, 'A_TRAITER', 'Recu', 'Recu']);
});

test('an e-mail address that is given up brings back the confirmed one', async () => {
  const { call, individu } = await start();
  const before = await individu();
  for (const email of ['a@exemple.fr', 'b@exemple.fr']) await call('PUT', `/api/individu/majEmail?email=${email}`);
  const { individuProfilDto, isEmailChangedFromProfile } = await individu();
  expect(individuProfilDto).toMatchObject({ email: 'b@exemple.fr', statutEmail: 'A_INTEG' });
  expect(isEmailChangedFromProfile).toBe(true);
  await call('DELETE', `/api/pco/cancel/${individuProfilDto.idPcoEmail}`);
  expect(await individu()).toEqual(before);
});

test.each([
  ['majEmail?email=a@exemple.fr', 'confirmer votre adresse e-mail', "changer d'adresse e-mail"],
  ['majTelPortable?telPortable=%2B33699999999', 'confirmer votre mobile', 'changer de mobile'],
])('a code says whether it is for a first login or a change: %s', async (url, premier, changement) => {
  for (const [statut, objet] of [
    ['A_INTEG', premier],
    ['INTEG', changement],
  ]) {
    const { demo, call, messages } = await start();
    const { individuProfilDto: profil } = demo.savers.get(LOGIN)!.individu;
    Object.assign(profil, { statutEmail: statut, statutTelPortable: statut });
    // The second one takes the place of the first.
    for (let i = 0; i < 2; i++) {
      await call('PUT', `/api/individu/${url}`);
      expect((await messages()).at(-1)!.texte).toContain(`Votre code pour ${objet} :`);
    }
  }
});

test.each([
  {
    quoi: 'telPortable',
    idPco: 'idPcoTelPortable',
    url: 'majTelPortable?telPortable=',
    valeurs: ['+33699999999', '+33688888888', '+33677777777'],
    dit: [/^Votre numéro a été changé.*Appelez-nous/, /^Your number has been changed/],
  },
  {
    quoi: 'email',
    idPco: 'idPcoEmail',
    url: 'majEmail?email=',
    valeurs: ['a@exemple.fr', 'b@exemple.fr', 'c@exemple.fr'],
    dit: [/^Votre adresse e-mail a été changée.*Appelez-nous/, /^Your email address has been changed/],
  },
] as const)('a new $quoi is told to the former one, once it is confirmed', async (cas) => {
  const { quoi, idPco, url, valeurs, dit } = cas;
  const { demo, call, individu, messages } = await start();
  const vers = (await individu()).individuProfilDto[quoi];
  const confirmer = async (valeur: string, par?: { 'x-quor-authorization': string }) => {
    await call('PUT', `/api/individu/${url}${encodeURIComponent(valeur)}`, undefined, par);
    const id = (await individu()).individuProfilDto[idPco];
    const avant = await messages();
    await call('PUT', `/api/individu/validateOperation?idPco=${id}&code=${avant.at(-1)!.code}`, undefined, par);
    return (await messages()).slice(avant.length);
  };
  expect(await confirmer(valeurs[0])).toMatchObject([{ vers, texte: expect.stringMatching(dit[0]) }]);
  expect(await confirmer(valeurs[0]), 'the same one again').toEqual([]);

  demo.savers.get('GDURAND')!.conseiller = ['individuEmail.modifier'];
  const { individu: saver } = demo.savers.get(LOGIN)!;
  saver.codeLangue = 'ENG';
  const conseiller = { 'x-quor-authorization': demo.openSession(LOGIN, 'GDURAND').token };
  const [{ texte }] = await confirmer(valeurs[1], conseiller);
  expect(texte, 'by an advisor who reads French').toMatch(dit[1]);

  Object.assign(saver.individuProfilDto, { flagConfirmEmail: true, flagConfimTelPortable: true });
  expect(await confirmer(valeurs[2]), 'the former one was never confirmed').toEqual([]);
});

test('a code ends after five wrong tries, and a new one is sent in its place', async () => {
  const { call, ouvrir, individu, messages } = await start();
  const preuve = await ouvrir();
  const prouver = async (code: string) => {
    const change = { iban: IBANS[0], bic: 'AGRIFRPP', type: 'VIR', ...preuve, code };
    return (await call('PUT', '/api/individu/iban', change)).statusCode;
  };
  await call('PUT', '/api/individu/majEmail?email=a@exemple.fr');
  const { idPcoEmail } = (await individu()).individuProfilDto;
  const confirmer = async (code: string) =>
    (await call('PUT', `/api/individu/validateOperation?idPco=${idPcoEmail}&code=${code}`)).statusCode;

  const [sms, mail] = (await messages()).slice(-2);
  for (const [essayer, { code, canal }, faux] of [
    [prouver, sms, 403],
    [confirmer, mail, 422],
  ] as const) {
    for (let i = 0; i < 4; i++) expect(await essayer('x')).toBe(faux);
    const envoyes = (await messages()).length;
    expect(await essayer('x')).toBe(faux);
    const nouveaux = (await messages()).slice(envoyes);
    expect(nouveaux).toMatchObject([{ login: LOGIN, canal }]);
    expect(await essayer(code)).toBe(faux);
    expect(await essayer(nouveaux[0].code)).toBe(200);
  }
});

test('whoever guesses the password of an account to link is stopped like at the login, and its owner knows of a link', async () => {
  const { call, messages } = await start();
  const relier = async (username: string, password: string) =>
    (await call('POST', '/api/individu/compteLie', { username, password })).statusCode;
  expect(await relier('GDURAND', '271828'), 'an advisor').toBe(403);
  expect([await relier('23456781', 'x'), await relier('23456781', '049527')]).toEqual([403, 200]);
  expect((await messages()).at(-1)).toMatchObject({
    login: '23456781',
    texte: expect.stringMatching(/^Votre compte a été relié à un autre.*Appelez-nous/),
  });
  for (let i = 0; i < 3; i++) expect(await relier('23456781', 'x')).toBe(403);
  expect(await relier('23456781', '049527')).toBe(403);
  const login = { username: '23456781', password: '049527' };
  expect((await call('POST', '/public/login/virtualKeyboard', login)).statusCode).toBe(403);
});

test('an account that wants a code at its login is linked with one, which opens nothing else', async () => {
  const { demo, call, messages } = await start();
  const AUTRE = { username: '23456781', password: '049527' };
  demo.putSaver(AUTRE.username, { connexion: { codeSms: true } });
  const relier = async (code?: string) =>
    (await call('POST', '/api/individu/compteLie', { ...AUTRE, code })).statusCode;
  const dernier = async () => (await messages()).at(-1)!;
  const connecter = async (code?: string) =>
    (await call('POST', '/public/login/virtualKeyboard', { ...AUTRE, code })).statusCode;

  expect(await connecter()).toBe(428);
  const { code: connexion } = await dernier();
  expect(await relier()).toBe(428);
  const { login, texte, code } = await dernier();
  expect([login, texte]).toEqual([AUTRE.username, `Votre code pour relier votre compte à un autre : ${code}`]);
  expect([await relier(connexion), await connecter(code)]).toEqual([403, 403]);
  expect(demo.savers.get(LOGIN)!.individu.loginVisionAgregee).toBeUndefined();
  expect(await relier(code)).toBe(200);
  expect(demo.savers.get(LOGIN)!.individu.loginVisionAgregee).toBe(AUTRE.username);
});

test('a device that is removed opens the account no more, the others do, and it another one', async () => {
  const { demo, call } = await start();
  const AUTRE = '23456781';
  demo.putSaver(LOGIN, {
    terminaux: [
      { id: 'T-1', uuid: 'telephone' },
      { id: 'T-2', uuid: 'tablette' },
    ],
  });
  const confier = async (uuid: string) => (await call('POST', '/api/bio/token', { uuid })).json().token;
  const jetons = [await confier('telephone'), await confier('tablette')];
  const session = { 'x-quor-authorization': demo.openSession(AUTRE).token };
  const ouvrir = async (token: string, uuid: string) =>
    (await call('POST', '/public/bio/authenticate', { token, uuid })).statusCode;
  const autre = (await call('POST', '/api/bio/token', { uuid: 'telephone' }, session)).json().token;
  expect(await ouvrir(jetons[0], 'telephone')).toBe(200);
  await call('DELETE', '/api/individu/devices/T-1');
  expect([
    await ouvrir(jetons[0], 'telephone'),
    await ouvrir(jetons[1], 'tablette'),
    await ouvrir(autre, 'telephone'),
  ]).toEqual([403, 200, 200]);
});

test('what an employer can still add is what a simulated payment earns', async () => {
  // At the end of December it would be next year's.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-03-10T09:00:00Z') });
  const { call } = await start();
  const wanted = { oav: 'VV', cadre: 'NORMAL' };
  const { versement } = (await call('POST', '/api/abondement/optimisationVersement/501', wanted)).json();
  expect(versement).toMatchObject([{ mtVersement: 1140, mtAbondement: 640 }]);
  const earned = async (valeur: number, idFonds: string) => {
    const instructions = [{ idDispositif: versement[0].idDispositif, idFonds, valeur }];
    const payload = { idEnt: '501', mtVersement: 0, instructions };
    return (await call('POST', '/api/abondement/simulationAbondement', payload)).json().data.mtAbondementBrut;
  };
  expect([await earned(1140, '101'), await earned(5000, '101'), await earned(100, '101')]).toEqual([640, 640, 100]);
  expect(await earned(1140, '106')).toBe(0);
  // The second employer tops nothing up.
  expect((await call('POST', '/api/abondement/optimisationVersement/502', wanted)).json()).toEqual({});
});

test('a request that is repeated is one, and asked for anew once it was taken back is there again', async () => {
  const { call, demandes } = await start();
  const declarer = () => call('POST', '/api/demande/dateRetraite', { dateRetraite: '2026-01-01' });
  await declarer();
  await declarer();
  const [premiere, ...autres] = await demandes();
  expect(autres).toEqual([]);
  await call('DELETE', `/api/demande/${premiere.id}`);
  await declarer();
  expect(await demandes()).toHaveLength(1);
});

test('a piloted plan can aim at the month that begins today, as the form offers it, and at none that has begun', async () => {
  const viser = async (now: string) => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(now) });
    const { call } = await start();
    const choix = { profil: 'Prudent', horizon: '02/2027' };
    return (await call('PUT', '/api/individu/optionsPilotage/dispositif/9102', choix)).statusCode;
  };
  expect([await viser('2027-02-01T09:00:00Z'), await viser('2027-02-02T09:00:00Z')]).toEqual([200, 422]);
});
