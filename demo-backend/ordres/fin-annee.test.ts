/*
 * Checks what the turn of the year does to a saver: employer top-ups start again, interest is
 * credited, account fees are taken, and a contract paid out in December takes its interest with
 * it. Each test clones a saver, moves the demo's clock and reads the resulting operations. The
 * clock is fixed in March before the modules load, so that one new year lies ahead.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { avoir, somme, valeurOf } from '../argent/portefeuille.ts';
import { getAnnee, getAvance, jour, minuit, ouvrable, setAvance } from '../commun/jours.ts';
import type { DemandeTenue, Saver } from '../commun/saver.ts';
import { SAVERS } from '../savers/index.ts';
import { passer } from '../vie.testing.ts';
import { vivre } from '../vie.ts';
import { pochesOf } from './sorties-per.ts';

/** The year has its whole way to go, whatever day it is. */
vi.hoisted(() => vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-03-10T09:00:00Z') }));

// The advance is shared by the whole module, so a test that left it set would start the next one
// in another year.
afterEach(() => setAvance(0));

test('what the employer has given this year begins anew in January', () => {
  const saver = structuredClone(SAVERS['12345678']);
  const { percu, restant } = saver.abondement!;
  // From 10 March 2027, 366 days lead to 10 March 2028, so exactly one new year is crossed.
  passer(saver, 366);
  expect(saver.abondement).toEqual({ percu: 0, restant: percu + restant });
  expect(saver.emplois[0].contributionsEntrepriseModel).toEqual({ montantNetInvesti: 0, montantNetPercu: 0 });
  // Who works there pays nothing for the accounts.
  const payes = saver.operations!.filter(({ codeLibelleComm }) => codeLibelleComm === 'TENUE');
  expect(payes.map(({ idEnt }) => idEnt)).toEqual(['502']);
});

/**
 * Jumps over all the days and lets the saver live once. The outcome has to be the same as with
 * days lived one by one.
 */
const dormir = (saver: Saver, jours: number) => {
  setAvance(getAvance() + jours);
  vivre(saver);
};
test.each([
  ['day by day', passer],
  ['when nobody has looked for long', dormir],
])('each year begins with interest, the fee of who has left an employer, and a new top-up: %s', (_, avancer) => {
  const saver = structuredClone(SAVERS['81234567']);
  const annee = getAnnee();
  // The fund was empty until the end of last year and held 2500 until 30 June, after which the
  // plan's present holding counts. Interest must follow these balances and not the final one
  // alone.
  const passe = [
    { jusque: `${annee - 1}-12-31`, avoirs: [] },
    { jusque: `${annee}-06-30`, avoirs: [avoir('109', 2500)] },
  ];
  Object.assign(saver, { operations: [], abondement: { percu: 200, restant: 800 }, vecuLe: jour() });
  Object.assign(saver.plans[0], { passe });
  const debut = ouvrable(`${annee + 1}-01-01`);
  avancer(saver, (Date.parse(debut) - Date.parse(jour())) / 86_400_000);
  // Another month must add neither a second fee nor a second interest.
  avancer(saver, 30);
  // New operations are put in front, so the fee, taken after the interest, is listed first.
  expect(saver.operations!.map((une) => [une.codeLibelleComm, une.montantBrut, une.dateComptabilisation])).toEqual([
    ['TENUE', 5.09, minuit(debut)],
    ['OSTINTERETS', 85.66, minuit(debut)],
  ]);
  // That is 5000 + 85.66 - 5.09.
  expect(valeurOf(saver.plans[0].avoirs)).toBe(5080.57);
  expect(saver.abondement).toEqual({ percu: 0, restant: 1000 });
});

test.each<[string, DemandeTenue['activites'][number]]>([
  ['RENTE-MENSUELLE', { codeSousMotif: 'RENT' }],
  [
    'RACHAT-ACCEPTE',
    { rachat: { idOi: '', idSsMotif: '1', codeSsMotif: 'PER_INVALIDITE', dateDemande: minuit(jour()) } },
  ],
])('a contract that is paid out in December takes its interest along: %s', (lettre, activite) => {
  const saver = structuredClone(SAVERS['35791246']);
  const tenu = () => valeurOf(pochesOf(saver, '7005').flatMap(({ avoirs }) => avoirs));
  const avancer = (date: string) => passer(saver, (Date.parse(date) - Date.parse(jour())) / 86_400_000);
  const sortie = `${getAnnee()}-12-15`;
  avancer(sortie);
  const avant = tenu();
  // Emptied after the way to December, so that only what the payout and the new year bring is
  // found below.
  Object.assign(saver, { operations: [], evenements: [] });
  saver.demandes = [{ id: 'R', statut: 'INIT', activites: [activite], idContrat: '7005', completeLe: jour(-30) }];
  vivre(saver);
  avancer(`${getAnnee() + 1}-02-01`);
  const plans = pochesOf(saver, '7005').map(({ idDispositif }) => idDispositif);
  // The contract's compartments are plans of their own, so interest is matched by the plan in its
  // first instruction.
  const interets = saver.operations!.filter(({ instructions = [] }) => plans.includes(instructions[0].idDispositif!));
  // One for each compartment, and none after the new year.
  expect(interets.map(({ dateComptabilisation }) => dateComptabilisation)).toEqual(plans.map(() => minuit(sortie)));
  const { data = '' } = saver.evenements!.find(({ codeProduit }) => codeProduit === `EVT-PER-${lettre}`)!;
  const gagne = somme(interets.map(({ montantBrut }) => montantBrut));
  expect(gagne).toBeGreaterThan(300);
  // The letter must state the amount with the interest in it. One decimal of tolerance leaves room
  // for the rounding of parts.
  expect(JSON.parse(data).MT_BRUT).toBeCloseTo(avant + gagne, 1);
  expect(tenu()).toBe(0);
});
