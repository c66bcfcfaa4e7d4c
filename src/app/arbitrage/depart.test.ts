import { expect, test } from 'vitest';
import { type Dispositif } from '@app/core/dispositifs/dispositifs.model';
import { toPlans } from '@app/core/dispositifs/plan';
import { type DispositifEligible } from './arbitrage.model';
import { getDeparts, getMontantArbitrable, getRetenu, type LigneSource } from './depart';

const HELD = [
  ['1', 'PER', 'VVNDF', 'PER collectif, non déduit'],
  ['2', 'PER', 'VVDF', 'PER collectif, déduit'],
  ['3', 'PEE', undefined, 'PEE 2019'],
] as const;
const plans = toPlans(
  HELD.map(([idDispositif, code, , libelleDispositif]) => ({
    idDispositif,
    codeDispositifMetier: code,
    codeRegroupement: code === 'PEE' ? 'ES' : 'ER',
    libelleDispositifMetier: code === 'PEE' ? 'PEE' : 'PER collectif',
    libelleDispositif,
    mtBrut: 10,
  })) as unknown as Dispositif[],
);
const entreprises = [{ idEntreprise: 'E', habilitationEntreprise: { flagInternetARB: true } }];

const SANS_NOMS = plans.map((plan) => ({ ...plan, libelleDispositif: 'PER collectif', nomExact: plan.nom }));
test.each([
  ['', plans, undefined, ['PEE', 'PER collectif, non déduit', 'PER collectif, déduit']],
  [', as elsewhere', plans, 'Mes versements', ['PEE', 'PER collectif, non déduit', 'PER collectif, déduit']],
  [' in the offer', SANS_NOMS, 'Mes versements', ['PEE', 'PER collectif', 'PER collectif - Mes versements']],
])('plans stand as on the home, and pockets of one have names of their own%s', (_, plans, nomDeduits, expected) => {
  const eligibles = HELD.map(([idDispositif, codeDispositifMetier, naturePoche]) => ({
    idDispositif,
    codeDispositifMetier,
    naturePoche,
    libelleNaturePoche: naturePoche === 'VVDF' ? nomDeduits : undefined,
    idEntreprise: 'E',
    flagArbitrage: true,
    fonds: [{ id: 'F', dispositifsCible: { dispositifs: [{ fonds: [{ id: 'G' }] }] } }],
  })) as unknown as DispositifEligible[];
  const departs = getDeparts(eligibles, plans, entreprises as Parameters<typeof getDeparts>[2]);
  expect(departs.map(({ libelle }) => libelle)).toEqual(expected);
});

test('the only pocket that can be switched is named, where the saver holds others of its plan', () => {
  const eligible = { idDispositif: '2', codeDispositifMetier: 'PER', idEntreprise: 'E', flagArbitrage: true };
  const fonds = [{ id: 'F', dispositifsCible: { dispositifs: [{ fonds: [{ id: 'G' }] }] } }];
  const eligibles = [{ ...eligible, fonds }] as unknown as DispositifEligible[];
  const [{ libelle, nom }] = getDeparts(eligibles, plans, entreprises as Parameters<typeof getDeparts>[2]);
  expect([libelle, nom]).toEqual(['PER collectif, déduit', 'PER collectif, déduit']);
});

test('a plan whose money no fund takes is none to switch from, also where there is no other', () => {
  const eligible = { idDispositif: '3', idEntreprise: 'E', flagArbitrage: true };
  const sansCible = { ...eligible, fonds: [{ id: 'F', dispositifsCible: { dispositifs: [{ fonds: [] }] } }] };
  const eligibles = [sansCible] as unknown as DispositifEligible[];
  expect(getDeparts(eligibles, plans, entreprises as Parameters<typeof getDeparts>[2])).toEqual([]);
});

const bloque = (dtFinContrainte?: string) => ({ nbParts: 1, dtFinContrainte });
test.each([
  ['a cent that rounding leaves', { nbPartsTotal: 3 }, undefined],
  ['parts with a day', { nbPartsTotal: 5, blocages: [bloque('2027-01-01'), bloque('2028-01-01')] }, '2028-01-01'],
  ['parts of which one has no day', { nbPartsTotal: 5, blocages: [bloque('2027-01-01'), bloque()] }, ''],
  ['an order under way', { nbPartsTotal: 5, operationsEnCours: [{}], blocages: [bloque('2027-01-01')] }, ''],
])('%s: money is said to be held back with its parts alone', (_cas, fond, jusque) => {
  const fonds = [{ nbPartsArbitrable: 3, mntArbitrable: 29.99, vl: 10, blocages: [], operationsEnCours: [], ...fond }];
  const retenu = getRetenu({ fonds, montant: 30 } as unknown as LigneSource);
  expect(retenu).toEqual(jusque === undefined ? undefined : { montant: 20, jusque: jusque || undefined });
});

test.each([
  [['2029-06-01'], 0],
  [['2028-06-01', '2029-06-01'], 0.51],
  [[], 0.51],
])('a due date that is worth less than a cent is not sold alone: %s', (jours, attendu) => {
  const echeances = [
    { dateEcheance: '2028-06-01', nbPartsArbitrable: 0.0104, mntArbitrable: 0.5 },
    { dateEcheance: '2029-06-01', nbPartsArbitrable: 0.0001, mntArbitrable: 0.01 },
  ];
  expect(getMontantArbitrable({ fonds: [{ vl: 48.11, echeances }] } as unknown as LigneSource, jours)).toBe(attendu);
});
