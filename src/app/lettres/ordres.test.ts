import { expect, test } from 'vitest';
import { getFondsChoisis } from '@app/core/fonds/fonds-offerts';
import { type Support } from '@app/core/versement';
import { getArrondis, getSomme } from '@app/core/utils/money';
import { changerUnite, type Repartition } from '@app/core/utils/repartition';
import { getMontantsEcheance, getOrdreEcheance } from './echeance/echeance';
import {
  getMaximumJours,
  getMontantsJours,
  getOrdreJours,
  getTotalJours,
  getValeurs,
  type PlanJours,
} from './jours/jours';
import { getPourcentages } from './pourcentages';
import { getImpotEstime } from './impot';
import { getMinimumInvesti, getOrdrePrime, getPartage } from './prime/prime';

const somme = (lignes: readonly { valeur?: number; pourcentage?: number }[]) =>
  getSomme(lignes.map(({ valeur, pourcentage }) => valeur ?? pourcentage));

/** Numbers that differ, and are the same each time. */
function hasard(graine: number) {
  let etat = graine;
  return (max: number) => {
    etat = (etat * 1_103_515_245 + 12_345) % 2_147_483_648;
    return etat % max;
  };
}
const TIRAGES = Array.from({ length: 500 }, (_, i) => i + 1);

/** Cuts a total into parts, each of some cents, or half days. */
function couper(total: number, parts: number, tirer: (max: number) => number): number[] {
  if (total < 2) return total ? [total] : [];
  const coupes = Array.from({ length: parts - 1 }, () => tirer(total - 1) + 1).sort((a, b) => a - b);
  return [...new Set([0, ...coupes, total])].slice(1).map((coupe, i, toutes) => coupe - (toutes[i - 1] ?? 0));
}

const fonds = (plan: number, nombre: number) =>
  Array.from({ length: nombre }, (_, i): Support => ({
    idDispositif: `P${plan}`,
    idFonds: `F${i}`,
    libelleFonds: `Fonds ${i}`,
  }));

test.each([
  ['the first line takes the gap', [4 * 0.6, 4 * 0.4, 3], [34.28, 22.86, 42.86]],
  ['also upwards', [1, 1, 1], [33.34, 33.33, 33.33]],
  ['a tiny part is not lost', [0.01, 999_999.99], [0.01, 99.99]],
  ['nothing stays nothing', [0, 5], [0, 100]],
])('%s', (_, montants, expected) => expect(getPourcentages(montants)).toEqual(expected));

test('a maturity with all its uses: each plan gets its share, and its largest fund takes the gap', () => {
  const lignes = [33.33, 33.34, 33.33, 300].map((montant, i) => ({ idInstruction: String(i + 1), montant }));
  const plans = [lignes.slice(0, 3), lignes.slice(3)];
  expect(getOrdreEcheance({ rembourse: 250, garde: 350, plans }, '5')).toEqual({
    instructions: [3.33, 3.34, 3.33, 30, 25].map((pourcentage, i) => ({
      idInstruction: String(i + 1),
      pourcentage,
    })),
    pourcentageDefaut: 35,
  });
  expect(getOrdreEcheance({ rembourse: 0.04, garde: 1.24, plans: [] }, '5')).toEqual({
    instructions: [{ idInstruction: '5', pourcentage: 3.13 }],
    pourcentageDefaut: 96.87,
  });
  expect(() => getOrdreEcheance({ rembourse: 10, garde: 0, plans: [] }, undefined)).toThrow();
});

test.each([
  [1000, 333.33, 333.3, 666.7],
  [100_000, 45_004.99, 45_000, 55_000],
  [1000, 250, 250, 750],
])('of %d €, %d € are asked for and %d € paid', (total, rembourse, paye, reste) => {
  const ordre = getOrdreEcheance({ rembourse, garde: total - rembourse, plans: [] }, 'R');
  expect(getMontantsEcheance(total, ordre)).toEqual({ lignes: [paye], garde: reste });
});

test('a maturity always makes 100, and no line is lost', () => {
  for (const graine of TIRAGES) {
    const tirer = hasard(graine);
    const [rembourse, garde, ...places] = couper(200 + tirer(5_000_000), 3 + tirer(8), tirer).map((c) => c / 100);
    const lignes = places.map((montant, i) => ({ idInstruction: String(i), montant }));
    const coupe = tirer(lignes.length + 1);
    const plans = [lignes.slice(0, coupe), lignes.slice(coupe)].filter((siennes) => siennes.length);
    const ordre = getOrdreEcheance({ rembourse, garde: garde ?? 0, plans }, 'R');
    expect(getSomme([somme(ordre.instructions), ordre.pourcentageDefaut])).toBe(100);
    expect(ordre.instructions.every(({ pourcentage }) => pourcentage > 0)).toBe(true);
    expect(ordre.instructions).toHaveLength(places.length + 1);
    const total = getSomme([rembourse, garde, ...places]);
    const execution = getMontantsEcheance(total, ordre);
    expect(getSomme([execution.garde, ...execution.lignes])).toBe(total);
  }
});

test('days over plans and funds make the whole in either unit, with as many lines for the top-up', () => {
  for (const graine of TIRAGES) {
    const tirer = hasard(graine);
    const demis = 2 + tirer(60);
    const joursAbd = tirer(demis) / 2;
    const jours = couper(demis, 1 + tirer(3), tirer).map((demi) => demi / 2);
    const valeurs = getValeurs(jours, graine % 5 ? 80 + tirer(40_000) / 100 : undefined);
    const plans = jours.map((nombre, i): PlanJours => {
      const offerts = fonds(i, 4);
      const unite = valeurs[i] === undefined || tirer(3) === 0 ? 'pourcentage' : 'euros';
      const total = unite === 'euros' ? Math.round(valeurs[i]! * 100) : 10_000;
      const lignes = couper(total, 1 + tirer(4), tirer).map((part, f) => [`P${i}-F${f}`, part / 100]);
      return {
        jours: nombre,
        valeur: valeurs[i],
        repartition: { unite, lignes: Object.fromEntries(lignes) },
        fonds: offerts,
      };
    });
    const ordre = getOrdreJours({ jours: demis / 2 - joursAbd, joursAbd }, plans);
    const propres = ordre.instructions.filter(({ origineAvoirs }) => !origineAvoirs);
    expect(somme(propres)).toBe(ordre.valType === 'montant' ? getSomme(valeurs) : 100);
    expect(ordre.instructions.every(({ valeur }) => valeur > 0)).toBe(true);
    expect(ordre.instructions).toHaveLength(propres.length * (joursAbd ? 2 : 1));
    expect(getTotalJours({ jours: ordre.nombreJours, joursAbd: ordre.nombreJoursAbd })).toBe(demis / 2);
    const taux = 80 + tirer(40_000) / 100;
    expect(getSomme(getMontantsJours(ordre, taux))).toBe(getArrondis((demis / 2) * taux, 2));
  }
});

test('two plans, one in euros and one in percent, are sent in percent', () => {
  const enPourcentage = (lignes: Record<string, number>): Repartition => ({ unite: 'pourcentage', lignes });
  const plans = [
    { jours: 4, valeur: 800, repartition: enPourcentage({ 'P0-F0': 60, 'P0-F1': 40 }), fonds: fonds(0, 2) },
    { jours: 3, valeur: 600, repartition: { unite: 'euros' as const, lignes: { 'P1-F0': 600 } }, fonds: fonds(1, 1) },
  ];
  const ordre = getOrdreJours({ jours: 5, joursAbd: 2 }, plans);
  expect(ordre).toMatchObject({ valType: 'pourcentage', nombreJours: 5, nombreJoursAbd: 2 });
  expect(ordre.instructions.map(({ valeur }) => valeur)).toEqual([34.28, 22.86, 42.86, 34.28, 22.86, 42.86]);
  expect(ordre.instructions.map(({ origineAvoirs }) => origineAvoirs)).toEqual([, , , 'ABD', 'ABD', 'ABD']);
});

test.each([
  [15, 2, 15],
  [15, 1, 10],
  [7.25, 1, 7.25],
])('of %d days %d plans take %d', (jours, plans, expected) => expect(getMaximumJours(jours, plans)).toBe(expected));

const prime = (montantNet: number, taux?: number, casDeGestion: 'RSP' | 'INT' = 'RSP') => ({
  casDeGestion,
  montantNet,
  montantBrut: montantNet * 1.1,
  operationCollective: { idEntreprise: '1', nomEntreprise: '', tauxInvestissementMinimumRSP: taux },
});

test.each([
  [prime(1002, 30), 300.6],
  [prime(1234.57, 50), 617.29],
  [prime(1024.13, 100), 1024.13],
  [prime(1000), 0],
  [prime(1000, 30, 'INT'), 0],
])('%o must invest %d', (operation, minimum) => {
  expect(getMinimumInvesti(operation)).toBe(minimum);
  for (const recu of [-50, 0, 0.015, 900, 5000]) {
    const partage = getPartage(recu, operation);
    expect(getSomme([partage.recu, partage.investi])).toBe(operation.montantNet);
    expect(Math.min(partage.recu, partage.investi - minimum)).toBeGreaterThanOrEqual(0);
  }
});

test('the tax on what is paid out', () => expect(getImpotEstime(600, prime(1000))).toBe(68.11));

test('a bonus over plans and funds is sent to the cent, whatever the unit in which it was shared out', () => {
  for (const graine of TIRAGES) {
    const tirer = hasard(graine);
    const operation = prime((100 + tirer(900_000)) / 100);
    const partage = getPartage(tirer(operation.montantNet * 100) / 100, operation);
    const plans = couper(Math.round(partage.investi * 100), 1 + tirer(3), tirer).map((centimes) => centimes / 100);
    const places = plans.flatMap((montant, plan) => {
      const isPourcentage = tirer(2) === 1;
      const parts = couper(isPourcentage ? 10_000 : Math.round(montant * 100), 1 + tirer(6), tirer);
      const lignes = Object.fromEntries(parts.map((part, i) => [`P${plan}-F${i}`, part / 100]));
      const saisie: Repartition = { unite: isPourcentage ? 'pourcentage' : 'euros', lignes };
      const retour = changerUnite(montant, changerUnite(montant, saisie));
      return getFondsChoisis(montant, retour, fonds(plan, 6));
    });
    const ordre = getOrdrePrime(partage, 'VIROUT', places);
    expect(getSomme([somme(ordre.instructions), ordre.reglement?.montant])).toBe(operation.montantNet);
    expect(ordre.instructions.every(({ valeur }) => valeur > 0)).toBe(true);
    expect(ordre.reglement?.montant).toBe(partage.recu || undefined);
  }
});
