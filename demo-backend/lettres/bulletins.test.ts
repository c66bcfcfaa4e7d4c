import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abondementVerse } from '../argent/abondement.ts';
import { getCibles } from '../argent/pilotage.ts';
import { montantOf, somme, toDispositif, valeurOf } from '../argent/portefeuille.ts';
import { jour, setAvance } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';
import { annuler, essayer, operationOf, Ordre, planOf } from '../ordres/ordres.ts';
import { perCol, pilote } from '../savers/plans.ts';
import { createServer } from '../server.ts';
import { attendre, conclure, passer } from '../vie.testing.ts';
import { vivre } from '../vie.ts';
import { bulletinARemplir, rouvrir } from './bulletins.ts';
import { lireBulletin, repondreBulletin, repondreEcheance } from './reponses-bulletins.ts';

const LEO = '92345678';
afterEach(() => {
  setAvance(0);
  vi.useRealTimers();
});
let saver: Saver;
let call: (
  method: 'GET' | 'POST' | 'PUT',
  url: string,
  payload?: object,
) => Promise<{ statusCode: number; ids: string[]; corps: Record<string, unknown> }>;
beforeEach(async () => {
  const { app, demo } = await createServer();
  saver = demo.savers.get(LEO)!;
  const headers = { 'x-quor-authorization': demo.openSession(LEO).token };
  call = async (method, url, payload) => {
    const answer = await app.inject({ method, url, headers, payload });
    const corps = answer.json();
    const { operationsIndividuelles = [] } = corps;
    return {
      statusCode: answer.statusCode,
      corps,
      ids: (operationsIndividuelles as { idOpeInd: string }[]).map(({ idOpeInd }) => idOpeInd),
    };
  };
});

/** Places a bonus, as its flow does. */
function repondre(id: string) {
  const { reponse, garder } = essayer(saver, (brouillon) => {
    const bulletin = bulletinARemplir(brouillon, id);
    const ordre = new Ordre(brouillon);
    ordre.acheter({ idDispositif: '8201', idFonds: '101', montant: 1000 });
    return ordre.repondre(bulletin);
  });
  garder();
  return reponse;
}
const total = () => toDispositif(saver.plans[0]).mtBrut;

test.each([
  ['/api/individu/bulletinsOptions', ['L-INT', 'L-RSP', 'L-CET', 'L-ECH']],
  ['/api/individu/bulletinsOptions?type=AMED', ['L-ECH']],
  ['/api/individu/bulletinsOptions?type=CET', ['L-CET']],
  ['/api/operation/L-INT/concomitantes', ['L-RSP']],
  ['/api/operation/L-CET/concomitantes', ['L-INT', 'L-RSP']],
])('%s lists the open letters', async (url, expected) => {
  expect((await call('GET', url)).ids).toEqual(expected);
  for (const { operationCollective } of saver.operations!) {
    Object.assign(operationCollective!, { dateLimiteRetourBO: jour(-1), dateLimiteSaisieInternet: jour(-1) });
  }
  expect((await call('GET', url)).ids).toEqual([]);
});

test('an answer can be taken back until the deadline, and brings its money when it is booked', async () => {
  const before = total();
  repondre('L-INT');
  expect(() => repondre('L-INT')).toThrow();
  expect(total()).toBe(before);
  expect((await call('PUT', '/api/operation/L-INT/remiseEnCours')).statusCode).toBe(200);
  repondre('L-INT');

  repondre('L-RSP');
  operationOf(saver, 'L-RSP').operationCollective!.dateLimiteRetourBO = jour(-1);
  expect((await call('PUT', '/api/operation/L-RSP/remiseEnCours')).statusCode).toBe(422);
  expect(operationOf(saver, 'L-RSP').statut).toBe('FIN_SAISIE');
});

const prime = (montant: number, valeur: number) => ({
  reglement: { type: 'VIROUT' as const, montant },
  instructions: [{ idDispositif: '8201', idFonds: '101', valeur }],
});
const jours = (nombreJours: number, valeur = 100) => ({
  valType: 'pourcentage' as const,
  nombreJours,
  nombreJoursAbd: 0,
  instructions: [{ idDispositif: '8202', idFonds: '107', valeur }],
});

test.each([
  ['a bonus that lacks a cent', () => repondreBulletin(saver, 'L-INT', prime(600, 399.99))],
  ['a participation below its minimum', () => repondreBulletin(saver, 'L-RSP', prime(300.01, 299.99))],
  ['more days than there are', () => repondreBulletin(saver, 'L-CET', jours(10.5))],
  ['days in part', () => repondreBulletin(saver, 'L-CET', jours(5, 99.99))],
  ['a maturity in part', () => repondreEcheance(saver, 'L-ECH', { instructions: [], pourcentageDefaut: 90 })],
])('%s is refused', (_, repondre) => expect(repondre).toThrow(/./));

test('an answer that comes after the deadline is told so, also once what holds without one has begun', () => {
  attendre(saver, operationOf(saver, 'L-INT'), 'VALIDE');
  expect(() => repondreBulletin(saver, 'L-INT', prime(600, 400))).toThrow(/date limite/);
});

test('a bonus earns its top-up once, also when it is answered again', () => {
  const restant = () => saver.abondement!.restant;
  const before = restant();
  repondreBulletin(saver, 'L-INT', prime(600, 400));
  const after = restant();
  expect(after).toBeLessThan(before);
  rouvrir(saver, operationOf(saver, 'L-INT'));
  expect(restant()).toBe(before);
  repondreBulletin(saver, 'L-INT', prime(600, 400));
  expect(restant()).toBe(after);
});

test('a letter that is opened again tells its own figures and days, not those of the answer that was taken back', () => {
  const lettres = ['L-ECH', 'L-CET', 'L-INT'].map((id) => operationOf(saver, id));
  const [echeance] = lettres;
  const lireNombres = () =>
    JSON.stringify(lettres)
      .match(/"\w+":[\d.]+|"datePrev\w+":"[\d-]+/g)
      ?.sort();
  const avant = lireNombres();
  const [{ idInstruction }] = echeance.instructions!;
  repondreEcheance(saver, 'L-ECH', { instructions: [{ idInstruction, pourcentage: 100 }], pourcentageDefaut: 0 });
  repondreBulletin(saver, 'L-CET', jours(5));
  repondreBulletin(saver, 'L-INT', { instructions: [{ idDispositif: '8201', idFonds: '101', valeur: 1000 }] });
  expect(lireNombres()).not.toEqual(avant);
  for (const bulletin of lettres) rouvrir(saver, bulletin);
  expect(lireNombres()).toEqual(avant);
});

test('bonuses that are answered in December and placed in January share the top-up of the new year', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-12-21T09:00:00Z') });
  saver.abondement = { percu: 360, restant: 640 };
  const ajouts = [];
  for (const [id, valeur] of [
    ['L-INT', 1000],
    ['L-RSP', 600],
  ] as const) {
    const bulletin = operationOf(saver, id);
    bulletin.operationCollective!.dateLimiteRetourBO = '2027-01-14';
    const { idEnt, casDeGestion: casGestion } = bulletin;
    const instructions = [{ idDispositif: '8201', idFonds: '101', valeur }];
    const { corps } = await call('POST', '/api/abondement/simulationAbondement', { idEnt, casGestion, instructions });
    const adresse = `/api/abondement/optimisationVersement/${idEnt}?idOpeInd=${id}`;
    const { corps: propose } = await call('POST', adresse, { oav: casGestion, mtVersement: valeur });
    repondreBulletin(saver, id, { instructions });
    ajouts.push([corps, propose, bulletin]);
  }
  expect(ajouts).toMatchObject(
    [750, 250].map((mtAbondementBrut) => [
      { data: { mtAbondementBrut } },
      { versement: [{ mtAbondement: mtAbondementBrut }] },
      { montantBrutAbondement: mtAbondementBrut },
    ]),
  );
  vi.setSystemTime(Date.parse('2027-01-06T09:00:00Z'));
  vivre(saver);
  expect(saver.abondement).toEqual({ percu: 1000, restant: 0 });
});

test('a bonus that is taken in cash, all of it, is paid out on the day that was told', () => {
  const bulletin = operationOf(saver, 'L-INT');
  repondreBulletin(saver, 'L-INT', { reglement: { type: 'ENTPAY', montant: 1000 }, instructions: [] });
  const prevu = bulletin.datePrevReglementFCP;
  attendre(saver, bulletin, 'CPTA');
  passer(saver, 5);
  expect(prevu).toBeDefined();
  expect(bulletin.reglements).toMatchObject([{ montant: 1000, dateEmission: prevu }]);
});

test('a top-up counts as paid in the year in which it is booked, not when it is promised', () => {
  const before = abondementVerse(saver);
  const annee = jour().slice(0, 4);
  repondreBulletin(saver, 'L-INT', prime(600, 400));
  expect(abondementVerse(saver)).toBe(before);
  const bulletin = operationOf(saver, 'L-INT');
  attendre(saver, bulletin, 'CPTA');
  const depuis = jour().startsWith(annee) ? before : 0;
  expect(abondementVerse(saver)).toBe(depuis + bulletin.montantBrutAbondement!);
  expect(bulletin.montantBrutAbondement).toBeGreaterThan(0);
});

test('money that falls due is locked again, moved and paid out; the rest stays', () => {
  const { instructions = [] } = operationOf(saver, 'L-ECH');
  const idOf = (wanted: string) => instructions.find(({ type }) => type === wanted)!.idInstruction;
  const choix = [
    { idInstruction: idOf('REINV'), pourcentage: 10 },
    { idInstruction: idOf('ARB'), pourcentage: 30 },
    { idInstruction: idOf('RACH_TIT'), pourcentage: 25 },
  ];
  const [pee, per] = saver.plans.map((plan) => toDispositif(plan).mtBrut);
  repondreEcheance(saver, 'L-ECH', { instructions: choix, pourcentageDefaut: 35 });
  const bulletin = operationOf(saver, 'L-ECH');
  const choisies = bulletin.instructions!.filter(({ statut }) => statut !== 'ANNULE');
  expect(new Set(choisies.map(({ type }) => type))).toEqual(new Set(['REINV', 'ARB', 'RACH_TIT']));
  conclure(saver);
  const apres = saver.plans.map((plan) => toDispositif(plan).mtBrut);
  expect(apres[0] - pee).toBeCloseTo(-550, 0);
  expect(apres[1] - per).toBeCloseTo(300, 0);
});

test('money that falls due and goes into a piloted plan is told with the funds that it buys: those of its grid', () => {
  const [, per] = saver.plans;
  const choisie = operationOf(saver, 'L-ECH').instructions!.find(({ type }) => type === 'ARB')!;
  repondreEcheance(saver, 'L-ECH', {
    instructions: [{ idInstruction: choisie.idInstruction, pourcentage: 30 }],
    pourcentageDefaut: 70,
  });
  const { instructions = [], specifiqueEcheanceLegale } = operationOf(saver, 'L-ECH');
  const placees = instructions.filter(({ statut }) => statut !== 'ANNULE');
  const total = specifiqueEcheanceLegale!.montantSource * 0.3;
  expect(placees.map(({ idFonds, montantNet = 0 }) => [idFonds, Math.round((montantNet * 100) / total)])).toEqual(
    getCibles(per).map(({ idFonds, pourcentage }) => [idFonds, pourcentage]),
  );
});

test('without an answer each letter ends as it says: placed, kept, or paid out', () => {
  const [int, rsp, cet, ech] = ['L-INT', 'L-RSP', 'L-CET', 'L-ECH'].map((id) => operationOf(saver, id));
  ech.operationCollective!.optionDefautEcheanceLegale = 'REMB';
  passer(saver, 150);
  expect([int, rsp, cet, ech].map(({ statut }) => statut)).toEqual(['CPTA', 'CPTA', 'ANNULE', 'CPTA']);
  expect([int, rsp].map(({ canalValidation }) => canalValidation)).toEqual(['DEFAUT', 'DEFAUT']);
  expect(ech.reglements).toMatchObject([{ type: 'VIROUT', dateEmission: expect.any(String) }]);
});

test('a bonus that nobody answered goes by the first risk of a managed plan that has none', () => {
  const plan = perCol('501', [], { idDispositif: 'P', ...pilote('', '', '2060-09-01T00:00:00.000+0100') });
  const lettre = operationOf(saver, 'L-INT');
  Object.assign(saver, { plans: [plan], operations: [lettre], versementsProgrammes: [] });
  attendre(saver, lettre, 'CPTA');
  const risques = plan.avoirs.filter(({ idFonds }) => idFonds === '108');
  expect(valeurOf(risques) / valeurOf(plan.avoirs)).toBeCloseTo(0.3, 1);
});

test('a bonus that nobody answered is paid out where no plan takes it any more', () => {
  for (const plan of saver.plans) plan.flagDispositifSousAutorise = false;
  passer(saver, 150);
  for (const id of ['L-INT', 'L-RSP']) {
    const { statut, montantNet: montant, reglements } = operationOf(saver, id);
    expect(statut).toBe('CPTA');
    expect(reglements).toMatchObject([{ type: 'VIROUT', montant, dateEmission: expect.any(String) }]);
  }
});

/** Of the money that falls due. */
function retirer(nbParts: number) {
  const ordre = new Ordre(saver);
  ordre.vendre({ idDispositif: '8201', idFonds: '102', nbParts, avoirs: 'DISPO' });
  return ordre.enregistrer({ type: 'RACH_AE', codeLibelleComm: 'RACH' });
}

test('a letter about money that falls due is about what is left of it, and closed once nothing is', () => {
  saver.rachatsProgrammes = [];
  const lire = () => lireBulletin(saver, operationOf(saver, 'L-ECH'));
  const { nbPartsSource } = operationOf(saver, 'L-ECH').specifiqueEcheanceLegale!;
  retirer(nbPartsSource - 10);
  expect(lire()).toMatchObject({ statut: 'EN_COURS', specifiqueEcheanceLegale: { nbPartsSource: 10 } });
  const reste = retirer(10);
  expect(lire().statut).toBe('ANNULE');
  annuler(saver, reste);
  expect(lire().statut).toBe('EN_COURS');
  passer(saver, 10);
  expect(lire().montantBrut).toBe(montantOf({ idFonds: '102', nbParts: 10 }));
});

test('a letter about money that fell due is not about what comes to its fund later', () => {
  saver.rachatsProgrammes = [];
  const { nbPartsSource } = operationOf(saver, 'L-ECH').specifiqueEcheanceLegale!;
  const lire = () => lireBulletin(saver, operationOf(saver, 'L-ECH'));
  const racheter = () => {
    passer(saver, 5);
    planOf(saver, '8201').avoirs.push({ idFonds: '102', nbParts: 50 });
  };
  retirer(nbPartsSource - 10);
  racheter();
  expect(lire()).toMatchObject({ statut: 'EN_COURS', specifiqueEcheanceLegale: { nbPartsSource: 10 } });
  retirer(60);
  racheter();
  expect(lire().statut).toBe('ANNULE');
});

test('what an answer leaves in its fund is told as long as it is there', () => {
  saver.rachatsProgrammes = [];
  const lettre = operationOf(saver, 'L-ECH');
  const { idInstruction } = lettre.instructions!.find(({ type }) => type === 'RACH_TIT')!;
  repondreEcheance(saver, 'L-ECH', { instructions: [{ idInstruction, pourcentage: 25 }], pourcentageDefaut: 75 });
  const lire = () => lireBulletin(saver, operationOf(saver, 'L-ECH')).specifiqueEcheanceLegale!.montantSource;
  expect(lire()).toBe(1000);
  const retrait = retirer(23.8322);
  expect(lire()).toBe(250);
  annuler(saver, retrait);
  expect(lire()).toBe(1000);
  retirer(23.8322);
  const { montantBrut, montantBrutRegle } = attendre(saver, lettre, 'CPTA');
  expect(montantBrut).toBe(montantBrutRegle);
});

test('an answer that left all in its fund is over once that is withdrawn, also after the deadline', () => {
  saver.rachatsProgrammes = [];
  const lettre = operationOf(saver, 'L-ECH');
  repondreEcheance(saver, 'L-ECH', { instructions: [], pourcentageDefaut: 100 });
  retirer(lettre.specifiqueEcheanceLegale!.nbPartsSource);
  expect(lireBulletin(saver, operationOf(saver, 'L-ECH')).statut).toBe('ANNULE');
  expect(attendre(saver, lettre, 'ANNULE').montantBrut).toBe(0);
});

test('money that falls due and was withdrawn meanwhile leaves nothing to pay out', () => {
  const bulletin = operationOf(saver, 'L-ECH');
  bulletin.operationCollective!.optionDefautEcheanceLegale = 'REMB';
  for (const plan of saver.plans) plan.avoirs = [];
  saver.rachatsProgrammes = [];
  expect(attendre(saver, bulletin, 'ANNULE').reglements).toBeUndefined();
});

test('money that falls due is told at the price at which it was sold', () => {
  const bulletin = operationOf(saver, 'L-ECH');
  const idOf = (wanted: string) => bulletin.instructions!.find(({ type }) => type === wanted)!.idInstruction;
  const instructions = [
    { idInstruction: idOf('ARB'), pourcentage: 30 },
    { idInstruction: idOf('RACH_TIT'), pourcentage: 25 },
  ];
  const { montantSource } = bulletin.specifiqueEcheanceLegale!;
  saver.rachatsProgrammes = [];
  repondreEcheance(saver, 'L-ECH', { instructions, pourcentageDefaut: 45 });
  attendre(saver, bulletin, 'CPTA');
  const { specifiqueEcheanceLegale, montantBrutRegle = 0, montantBrutArbitre = 0, reglements, frais } = bulletin;
  expect(specifiqueEcheanceLegale!.montantSource).not.toBe(montantSource);
  expect(montantBrutRegle + montantBrutArbitre).toBeCloseTo(specifiqueEcheanceLegale!.montantSource * 0.55, 1);
  expect(frais).toMatchObject([{ type: 'TAXES', montantTTC: expect.any(Number) }]);
  expect(somme([reglements![0].montant, frais![0].montantTTC])).toBe(montantBrutRegle);
});
