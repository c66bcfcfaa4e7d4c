import { expect, test } from 'vitest';
import {
  type Cadre,
  getBornes,
  getCadrePour,
  getChoixDernieres,
  getDuree,
  getEcheance,
  getEcheancesJusquaRien,
  getFinProgramme,
  getMinimumTotal,
  getProchainRetrait,
  getProgramme,
  isPeriodiciteOfferte,
  type LimitesProgramme,
} from './echeancier';

const LIMITES: LimitesProgramme = { montantMin: 150, echeancesMin: 12, anneesMax: 10 };
const jour = (text: string) => new Date(`${text}T00:00:00Z`);

test.each([
  ['2024-01-10', '2024-12-15'],
  ['2024-01-14', '2024-12-15'],
  ['2024-01-15', '2025-01-15'],
  ['2024-01-20', '2025-01-15'],
  ['2024-12-31', '2025-12-15'],
])('on %s, twelve monthly instalments end at the earliest on %s', (aujourdhui, fin) => {
  const premiere = getProchainRetrait(jour(aujourdhui));
  const [echeances] = getChoixDernieres(5000, 'Mensuelle', LIMITES);
  expect(getEcheance(premiere, 'Mensuelle', echeances)).toBe(fin);
});

test('the savings and the longest duration limit the last instalment', () => {
  expect(getChoixDernieres(5000, 'Mensuelle', LIMITES).at(-1)).toBe(33);
  expect(getChoixDernieres(50_000, 'Mensuelle', LIMITES).at(-1)).toBe(120);
  expect(getChoixDernieres(1803.6, 'Mensuelle', { ...LIMITES, montantMin: 150.3 })).toEqual([12]);
  expect(getChoixDernieres(100, 'Mensuelle', LIMITES)).toEqual([]);
});

test.each([
  [5000, { total: 3000 }, 'Mensuelle', LIMITES, [150, 250]],
  [50_000, { total: 30_000 }, 'Mensuelle', LIMITES, [250, 2500]],
  [9000, { total: 9000 }, 'Annuelle', { ...LIMITES, echeancesMin: 2 }, [1800, 4500]],
  [10_000, { echeances: 12 }, 'Mensuelle', LIMITES, [150, 833]],
  [1803.6, { echeances: 12 }, 'Mensuelle', { ...LIMITES, montantMin: 150.3 }, [150.3, 150.3]],
] as const)('%d € held, %o, %s: an instalment is between the two', (epargne, cadre, periodicite, limites, bornes) => {
  expect(getBornes(epargne, cadre, periodicite, limites)).toEqual(bornes);
});

test.each<[number, Cadre, number, Cadre | undefined]>([
  [5000, { echeances: 33 }, 300, { echeances: 16 }],
  [5000, { echeances: 33 }, 300.5, { echeances: 16 }],
  [5000, { echeances: 33 }, 416, { echeances: 12 }],
  [5000, { echeances: 33 }, 416.5, undefined],
  [5000, { total: 1800 }, 300, { total: 3600 }],
  [5000, { total: 1800 }, 416.66, { total: 4999.92 }],
  [5000, { total: 1800 }, 416.67, undefined],
])('%d € held, %o: %d € each time ask for %o', (epargne, cadre, montant, attendu) => {
  const possible = getCadrePour(montant, epargne, cadre, LIMITES);
  expect(possible).toEqual(attendu);
  if (possible) expect(getBornes(epargne, possible, 'Mensuelle', LIMITES)[1]).toBeGreaterThanOrEqual(montant);
});

test.each([
  [
    'an amount',
    5000,
    { total: 3000 },
    200,
    'Mensuelle',
    { echeances: 15, total: 3000, reste: 2000, isEpuisement: false },
  ],
  [
    'one that does not come out even',
    5000,
    { total: 3000 },
    170,
    'Mensuelle',
    { echeances: 17, total: 2890, reste: 2110 },
  ],
  ['all', 5000, { total: 5000 }, 200, 'Mensuelle', { echeances: 25, total: 5000, reste: 0, isEpuisement: true }],
  ['all, with a last one that is smaller', 5000, { total: 5000 }, 410, 'Mensuelle', { echeances: 13, total: 5000 }],
  ['an end', 10_000, { echeances: 12 }, 800, 'Mensuelle', { echeances: 12, total: 9600, reste: 400 }],
  ['all, in cents', 799.8, { echeances: 12 }, 66.65, 'Mensuelle', { total: 799.8, isEpuisement: true }],
  ['one year', 9000, { total: 2000 }, 2000, 'Annuelle', { echeances: 1, total: 2000 }],
] as const)('%s', (_, epargne, cadre, montant, periodicite, attendu) => {
  expect(getProgramme(epargne, cadre, montant, periodicite, LIMITES)).toMatchObject(attendu);
});

test.each([
  [15, 'Mensuelle', { annee: 0, mois: 15 }],
  [27, 'Mensuelle', { annee: 2, mois: 3 }],
  [4, 'Trimestrielle', { annee: 0, mois: 12 }],
  [1, 'Annuelle', { annee: 1, mois: 0 }],
] as const)('%d instalments, %s', (echeances, periodicite, duree) => {
  expect(getDuree(echeances, periodicite)).toEqual(duree);
});

test.each([
  [12, ['Mensuelle']],
  [10, ['Mensuelle', 'Annuelle']],
])('with %d instalments at least in ten years: %j', (echeancesMin, offertes) => {
  const periodicites = ['Mensuelle', 'Annuelle'] as const;
  expect(periodicites.filter((un) => isPeriodiciteOfferte(un, { ...LIMITES, echeancesMin }))).toEqual(offertes);
});

test('the least in all', () => {
  expect(getMinimumTotal(LIMITES, 'Mensuelle')).toBe(1800);
  expect(getMinimumTotal({ ...LIMITES, echeancesMin: 2 }, 'Annuelle')).toBe(3600);
});

test.each([
  [300, 3],
  [310, 3],
  [310.01, 4],
  [5, 1],
  [300.004, 3],
])('%s € leave in instalments of 100 € until nothing is left: %s', (total, echeances) => {
  expect(getEcheancesJusquaRien(total, 100)).toBe(echeances);
});

test.each([
  ['nothing else', {}, 'sure', undefined],
  ['savings that others draw on', { isPartage: true }, 'au_plus', 'partage'],
  ['others that nobody knows', { isPartage: undefined }, 'au_plus', undefined],
  ['others, and a letter', { isPartage: true, isSelonCourrier: true }, 'au_plus', 'plus_tot_selon_versement'],
  ['what comes in, and others', { isPartage: true, isAlimente: true }, 'inconnue', 'partage'],
])('the end of a regular withdrawal with %s', (_, changes, fin, plusTot) => {
  expect(getFinProgramme({ isPartage: false, isAlimente: false, ...changes })).toEqual({ fin, plusTot });
});
