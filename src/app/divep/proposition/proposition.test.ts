import { expect, test } from 'vitest';
import { type PositionFonds } from '@app/core/dispositifs/dispositifs.model';
import { expectJuste, tirages } from '@app/core/flux/prevision.testing';
import { getSomme } from '@app/core/utils/money';
import { type FondsConseille, type FondsDetaille } from '@app/core/divep/divep.model';
import { getPrevisionConseil } from './prevision';
import {
  getFrais,
  getLignesReparties,
  getMouvementsConseil,
  getPlacementsConseil,
  getPositions,
  type Proposition,
} from './proposition';

const GRATUIT = { modeTarification: 'GRATUIT', tarif: 0 } as const;
const position = (idFonds: string, mtBrut: number, nbParts: number, modeAdhesionDivEp = 'D') =>
  ({ idFonds, libelleFonds: idFonds, mtBrut, nbParts, modeAdhesionDivEp }) as PositionFonds;
const cible = (idFonds: string, pourcentage: number): FondsConseille => ({
  idFonds,
  pourcentage,
  idLigne: '',
  rendement: 0,
  volatilite: 0,
});

test('a fund that should hold less is sold in part, one that should hold more is bought', () => {
  const placements = getPlacementsConseil(
    [position('A', 1000, 40), position('C', 9000, 90)],
    [cible('A', 2.5), cible('B', 7.5), cible('C', 90)],
    [],
  );
  const { ventes, achats } = getMouvementsConseil(placements);
  const lire = (lignes: typeof ventes) =>
    lignes.map(({ fonds, montant, nbParts }) => [fonds.idFonds, montant, nbParts]);
  expect(lire(ventes)).toEqual([['A', 750, 30]]);
  expect(lire(achats)).toEqual([['B', 750, 0]]);
});

test.each([
  [10_000.01, [3333.34, 3333.33, 3333.34], [33.33, 33.33, 33.34]],
  [0.05, [0.02, 0.02, 0.01], [70, 25, 5]],
  [12_345.67, [12_345.67, 0, 0], [0, 33.3, 66.7]],
  [999.99, [0, 0, 999.99], [14.285, 42.857, 42.858]],
])('%d € stay whole: sales and purchases agree to the cent, shares make 100 %%', (montant, tenus, voulus) => {
  const ids = ['A', 'B', 'C'];
  const placements = getPlacementsConseil(
    ids.map((id, i) => position(id, tenus[i], tenus[i] / 3)),
    ids.map((id, i) => cible(id, voulus[i])),
    [],
  );
  const somme = (champ: 'avant' | 'apres' | 'partAvant' | 'partApres') => getSomme(placements.map((p) => p[champ]));
  expect([somme('avant'), somme('apres'), somme('partAvant'), somme('partApres')]).toEqual([
    montant,
    montant,
    100,
    100,
  ]);
  const { ventes, achats } = getMouvementsConseil(placements);
  expect(getSomme(ventes.map((vente) => vente.montant))).toBe(getSomme(achats.map((achat) => achat.montant)));
});

test('advice counts what is open to it, under either kind of adhesion', () => {
  const tenues = ['D', 'G', 'X'].map((mode, i) => position(mode, 100 + i, 1, mode));
  const { conseillees } = getPositions(tenues, []);
  expect(conseillees.map(({ idFonds }) => idFonds)).toEqual(['D', 'G']);
});

test('whatever is held, only what the employer still offers moves, and what is shown adds up', () => {
  tirages(2000, (tirer) => {
    const ids = ['A', 'B', 'C', 'D', 'E'];
    const tenues = ids.map((id) => ({
      ...position(id, tirer(4) ? tirer(1_000_000) / 100 : 0, 1 + tirer(1000), ['D', 'G', ''][tirer(3)]),
      codeFonds: id,
    }));
    const offerts = tenues.filter(() => tirer(4));
    const { conseillees, restantes } = getPositions(tenues, offerts);
    const coupe = tirer(101);
    const cibles = [cible('A', coupe), cible('F', 100 - coupe)];
    const placements = getPlacementsConseil(conseillees, cibles, []);
    const montant = getSomme(conseillees.map(({ mtBrut }) => mtBrut));
    const frais = getFrais(montant, montant);
    const proposition = { montant, cibles, placements, restantes, frais, details: [] };
    const carte = { nomExact: 'PEE', idDispositif: '1' };
    const tarif = tirer(3) ? { modeTarification: 'PAYANT' as const, tarif: 12.5 } : GRATUIT;
    const prevision = getPrevisionConseil(proposition, carte, tarif, '');
    expectJuste(prevision);
    for (const { libelle, montant: vendu, parts } of prevision.effet.depart?.ventes ?? []) {
      const tenue = conseillees.find(({ idFonds }) => idFonds === libelle)!;
      expect(vendu).toBeLessThanOrEqual(tenue.mtBrut);
      expect(parts).toBeLessThanOrEqual(tenue.nbParts);
      expect(!offerts.length || offerts.some(({ idFonds }) => idFonds === libelle)).toBe(true);
    }
  });
});

test.each([
  ['whose price nobody knows is not told as free', { modeTarification: 'INDISPONIBLE', tarif: 0 }, undefined, 60],
  ['that the employer pays costs nothing', { modeTarification: 'EXONERE', tarif: 0 }, 0, 60],
  ['is paid from what it sells', { modeTarification: 'PAYANT', tarif: 12.5 }, 12.5, 52.5],
  ['costs nothing where it would move no more than its price', { modeTarification: 'PAYANT', tarif: 40 }, undefined, 0],
] as const)('an advice %s', (_, tarif, frais, achete) => {
  const placements = getPlacementsConseil([position('A', 100, 10)], [cible('A', 40), cible('B', 60)], []);
  const proposition = { montant: 100, placements } as unknown as Proposition;
  const prevision = getPrevisionConseil(proposition, { nomExact: '', idDispositif: '' }, tarif, '');
  const { effet, tarif: dit, isTropPeu } = prevision;
  expect([effet.frais, effet.arrivees?.[0].montant ?? 0]).toEqual([frais, achete]);
  expect(dit.tarif).toBe(frais ?? 0);
  expect(isTropPeu).toBe(!achete);
});

test.each([
  ['lost where the advice leaves the fund', 'B', true],
  ['kept where it stays', 'A', false],
])('a guarantee is %s', (_, idFonds, isPerdue) => {
  const garanti = { ...position('A', 100, 10), vlGarantie: 10 };
  const placements = getPlacementsConseil([garanti], [cible(idFonds, 100)], []);
  const proposition = { montant: 100, placements } as unknown as Proposition;
  const { effet } = getPrevisionConseil(proposition, { nomExact: '', idDispositif: '' }, GRATUIT, '');
  expect(effet.isGarantiePerdue).toBe(isPerdue);
});

test('the risk is that of the money that moves, however little', () => {
  const tenu = { ...position('A', 1000, 10), SRRI: 1 };
  const cibles = [cible('A', 90), cible('B', 10)];
  const placements = getPlacementsConseil([tenu], cibles, [{ idFonds: 'B', libelleFonds: 'B', SRRI: 3 }]);
  const proposition = { montant: 1000, placements } as unknown as Proposition;
  const { effet } = getPrevisionConseil(proposition, { nomExact: '', idDispositif: '' }, GRATUIT, '');
  expect(effet.risque).toEqual({ avant: 1, apres: 3 });
});

test('what funds do not tell makes the shares whole', () => {
  const detail = (idFonds: string, taux: [number, number, number]): FondsDetaille => ({
    idFonds,
    libelleFonds: idFonds,
    repartitionFondsDivEp: (['Monetaires', 'Obligations', 'Actions'] as const).map((codeSousType, i) => ({
      type: 'CLASSES_ACTIFS',
      codeType: codeSousType,
      codeSousType,
      taux: taux[i],
    })),
  });
  const details = [detail('A', [0.1, 0.2, 0.7]), detail('B', [0.3333, 0.3333, 0.1])];
  const placements = getPlacementsConseil([position('A', 100, 1)], [cible('A', 50), cible('B', 50)], details);
  const lignes = getLignesReparties('CLASSES_ACTIFS', placements, details);
  expect(lignes.map(({ classe, avant, apres }) => [classe, avant, apres])).toEqual([
    ['Monetaires', 10, 21.67],
    ['Obligations', 20, 26.67],
    ['Actions', 70, 40],
    ['unknown', 0, 11.66],
  ]);
  expect(getLignesReparties('CLASSES_ACTIFS', placements, [])).toEqual([]);
});

test('fees are the share of the accounts, and what the funds cost', () => {
  const fonds = { montant: 50, part: 0.5 };
  expect(getFrais(10_000, 40_000, 120, 0.005)).toEqual({
    tenue: { montant: 30, part: 0.3 },
    fonds,
    total: { montant: 80, part: 0.8 },
  });
  expect(getFrais(0, 0, 120, 0.005).total).toEqual({ montant: 0, part: 0 });
  // Fees that nobody knows are not free.
  expect(getFrais(10_000, 40_000, undefined, 0.005)).toEqual({ fonds });
});
