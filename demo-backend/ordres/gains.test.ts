/*
 * Checks how gains and interest follow money that moves. Savers are built with one filled plan and
 * one empty plan, orders are placed through the same classes as in the demo, and time then runs
 * until they are booked. The first test keeps track of what was paid in, and the others place an
 * order shortly before the new year and look at where the interest lands. Helpers read totals over
 * both plans, so money that changes plan still counts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { avoir, somme, toDispositif, valeurOf } from '../argent/portefeuille.ts';
import { getAnnee, getAvance, jour, setAvance } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';
import { SAVERS } from '../savers/index.ts';
import { pee } from '../savers/plans.ts';
import { attendre } from '../vie.testing.ts';
import { vivre } from '../vie.ts';
import { Ordre, planOf } from './ordres.ts';
import { garderPasse } from './passe.ts';
import { racheter } from './rachats.ts';

/** The year has its whole way to go, whatever day it is. */
vi.hoisted(() => vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-03-10T09:00:00Z') }));

afterEach(() => setAvance(0));

const PLAN = 'P';
const CAMILLE = SAVERS['12345678'];
const COMPTE = {
  id: '1',
  flux: 'VIR',
  iban: 'FR7630006000011234567890189',
  codeBic: 'AGRIFRPP',
  statut: 'Actif',
} as const;
/**
 * Operations and debts are emptied so that only what a test does shows up. The second plan, of the
 * same employer, starts empty and serves as a target for switches.
 */
const tenir = (...avoirs: Saver['plans'][number]['avoirs']): Saver => ({
  ...structuredClone(CAMILLE),
  individu: { ...CAMILLE.individu, ibanDto: [COMPTE] },
  operations: [],
  dettes: [],
  plans: [pee('501', avoirs, { idDispositif: PLAN }), pee('501', [], { idDispositif: 'AUTRE' })],
});
/**
 * A position without mtPMV counts as no gain.
 */
const gainOf = (saver: Saver) =>
  somme(saver.plans.flatMap((plan) => toDispositif(plan).positionsSalarieFondsDto.map(({ mtPMV = 0 }) => mtPMV)));
const valeur = ({ plans }: Saver) => somme(plans.map(({ avoirs }) => valeurOf(avoirs)));

/**
 * Sells the whole first holding of the fund and buys for the amount of each sale. Each sold
 * movement is handed to its purchase, which ties the two together.
 */
function changer(saver: Saver, idFonds: string, vers: string, idDispositif = PLAN): Operation {
  const ordre = new Ordre(saver);
  const { nbParts } = planOf(saver, PLAN).avoirs.find((tenu) => tenu.idFonds === idFonds)!;
  for (const vendu of ordre.vendre({ idDispositif: PLAN, idFonds, nbParts })) {
    ordre.acheter({ idDispositif, idFonds: vers, montant: vendu.montant }, vendu);
  }
  return ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' });
}

/**
 * Takes a share of the first holding, with parts rounded to two decimals, so amounts are only near
 * the exact share.
 */
const retirer = (saver: Saver, idFonds: string, part = 1) => {
  const { nbParts } = planOf(saver, PLAN).avoirs.find((tenu) => tenu.idFonds === idFonds)!;
  const parts = Math.round(nbParts * part * 100) / 100;
  const montant = valeurOf([{ idFonds, nbParts: parts }]);
  const instructions = [
    { idDispositif: PLAN, idEnt: '501', idFonds, nbParts: parts, montant, avoirs: 'DISPO' as const },
  ];
  return racheter(saver, { type: 'PARTIEL', avoirs: 'DISPO', instructions })[0];
};

test('a gain is what is held above what was paid in: a switch keeps it, a withdrawal takes its share, with its levies', () => {
  const saver = tenir(avoir('104', 10_000));
  // Of 10,000 held, 1060 is gain, which leaves 8940 as paid in. The figures below all start from
  // this 8940.
  expect(gainOf(saver)).toBe(1060);
  attendre(saver, changer(saver, '104', '103'), 'CPTA');
  // Paid in is the value less the gain. A switch must leave it unchanged, whatever the prices do.
  const verse = () => somme([valeur(saver), -gainOf(saver)]);
  expect(verse()).toBeCloseTo(8940, 1);

  const versement = new Ordre(saver);
  versement.acheter({ idDispositif: PLAN, idFonds: '101', montant: 500 });
  attendre(saver, versement.enregistrer({ type: 'SOUS', codeLibelleComm: 'VV' }), 'CPTA');
  // New money is all paid in: 8940 + 500 = 9440.
  expect(verse()).toBeCloseTo(9440, 1);

  const retrait = attendre(saver, retirer(saver, '103', 0.5), 'CPTA');
  // Half of fund 103 takes half of its 8940 along, and the 500 in fund 101 stays whole, so 4970 is
  // left.
  expect(verse()).toBeCloseTo(8940 / 2 + 500, 0);
  const { montantBrut = 0, frais = [] } = retrait;
  // Levies of 17.2 percent fall on the gain alone, which is the gross amount less the 4470 paid in
  // for that half.
  expect(frais[0].montantTTC).toBeCloseTo((montantBrut - 8940 / 2) * 0.172, 0);
});

/** Day by day, as the demo does. */
function passer(saver: Saver, jours: number) {
  // One day at a time, because garderPasse has to see each day for the balances behind the
  // interest to be kept.
  for (let i = 0; i < jours; i++) {
    setAvance(getAvance() + 1);
    garderPasse(saver, vivre);
  }
}
const estInterets = ({ codeLibelleComm }: Operation) => codeLibelleComm === 'OSTINTERETS';

test.each([
  ['what is left of it', (saver: Saver) => retirer(saver, '109', 0.9), '104,109'],
  ['the fund to which it goes', (saver: Saver) => changer(saver, '109', '101'), '101,104'],
  ['the plan to which it goes', (saver: Saver) => changer(saver, '109', '101', 'AUTRE'), '101,104'],
  ['what else its plan holds', (saver: Saver) => retirer(saver, '109'), '104'],
])('money that leaves a fund in December has its interest, into %s', (_, ordonner, fonds) => {
  // One order has nine days before the year ends, the other only one. Both must lead to the same
  // place.
  for (const depart of ['22', '30']) {
    // The hook that resets the clock runs after the whole test, not between these two rounds.
    setAvance(0);
    // The 100 in fund 104 is small on purpose: a switch within the plan makes fund 101 the larger
    // holding, while a full withdrawal leaves 104 as the only one.
    const saver = tenir(avoir('109', 10_000), avoir('104', 100));
    passer(saver, (Date.parse(`${getAnnee()}-12-${depart}`) - Date.parse(jour())) / 86_400_000);
    ordonner(saver);
    passer(saver, 20);
    const [interets, autre] = saver.operations!.filter(estInterets);
    // Exactly one interest operation, and no payment to the account, since something is still
    // held.
    expect([autre, interets.reglements]).toEqual([undefined, undefined]);
    expect(interets.montantBrut).toBeGreaterThan(200);
    expect(saver.plans.flatMap(({ avoirs }) => avoirs.map(({ idFonds }) => idFonds)).sort()).toEqual(fonds.split(','));
  }
});

test('where all was withdrawn, interest is paid to the account, less the levies', () => {
  // With a single holding, nothing is left to receive the interest once it is withdrawn.
  const saver = tenir(avoir('109', 10_000));
  passer(saver, (Date.parse(`${getAnnee()}-12-28`) - Date.parse(jour())) / 86_400_000);
  retirer(saver, '109');
  passer(saver, 20);
  const { montantBrut = 0, montantNet = 0, reglements = [], frais = [] } = saver.operations!.find(estInterets)!;
  // The interest is all gain, so the levies take 17.2 percent of it and 82.8 percent is paid.
  expect(montantNet).toBeCloseTo(montantBrut * 0.828, 1);
  expect(frais).toHaveLength(1);
  expect(reglements).toMatchObject([{ type: 'VIROUT', montant: montantNet, dateEmission: expect.any(String) }]);
  // The interest must not open a new holding in the emptied plan.
  expect(valeur(saver)).toBe(0);
});
