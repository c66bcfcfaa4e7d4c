import { expect, test } from 'vitest';
import { type ReponsesArbitragePer, type SupportContrat } from '@app/core/arbitrage-per/arbitrage-per.model';
import {
  getOrdrePer,
  getPlacementsPer,
  getPlacementsGrille,
  getSupportsTenus,
  getVentes,
  isGestionActuelle,
} from './ordre-per';

const support = (codeSupport: string, pourcentageSupport?: number): SupportContrat => ({
  codeSupport,
  nomSupport: codeSupport,
  pourcentageSupport,
});
const depart = { idContrat: '7', codeCompartiment: 'C1' };
const ARB = { codeInvestissement: 'LS', codeTypeArbitrage: 'ARB' } as const;
const cibles = { unite: 'pourcentage', lignes: { D: 40, C: 60, E: 0, perdu: 100 } } as const;
const plan = (mtBrut: number, fonds: Record<string, number>) =>
  ({
    mtBrut,
    positionsSalarieFondsDto: Object.entries(fonds).map(([libelleFonds, montant]) => ({
      libelleFonds,
      mtBrut: montant,
    })),
  }) as unknown as Parameters<typeof getSupportsTenus>[1][number];

test.each([
  ['as the plan tells it', [plan(100, { A: 33.34, B: 66.66 })], [33.34, 66.66]],
  ['deducted and other payments together', [plan(60, { A: 20, B: 40 }), plan(30, { A: 30 })], [50, 40]],
  ['from the shares where a name is unknown', [plan(100, { A: 33.34 })], [33.33, 66.67]],
  ['nothing without a plan', [], [0, 0]],
])('what is held: %s', (_, held, expected) => {
  expect(getSupportsTenus([support('A', 33.33), support('B', 66.67)], held).map(({ montant }) => montant)).toEqual(
    expected,
  );
});

test('40 % of one support goes to two others, in the order of the back end', () => {
  const reponses: ReponsesArbitragePer = {
    depart,
    gestion: ARB,
    source: { codeSupport: 'A', pourcentage: 40 },
    cibles,
  };
  const tenus = [
    { ...support('A'), montant: 5000 },
    { ...support('B'), montant: 100 },
  ];
  expect(getVentes(reponses, tenus)).toMatchObject([{ codeSupport: 'A', montant: 2000 }]);
  const placements = getPlacementsPer(
    reponses,
    ['C', 'D', 'E'].map((code) => support(code)),
  );
  expect(getOrdrePer(reponses, placements)).toEqual({
    codeCompartiment: 'C1',
    codeInvestissement: 'LS',
    codeTypeArbitrage: 'ARB',
    listeSupportDesinvestissement: {
      supports: [{ codeSupport: 'A', partMontantSupport: '', pourcentageSupport: 40 }],
    },
    listeSupportInvestissement: {
      supports: [
        { codeSupport: 'C', partMontantSupport: '', pourcentageSupport: 60 },
        { codeSupport: 'D', partMontantSupport: '', pourcentageSupport: 40 },
      ],
    },
  });
});

test('a grid decides for itself, whatever was chosen before', () => {
  const gestion = { codeInvestissement: 'DR', codeProfilInvestissement: 'P' } as const;
  const ordre = getOrdrePer({ depart, gestion }, [{ codeSupport: 'C', nomSupport: 'C', part: 100 }]);
  expect(ordre).toMatchObject({
    codeProfilInvestissement: 'P',
    listeSupportDesinvestissement: { supports: [] },
    listeSupportInvestissement: { supports: [] },
  });
  expect(ordre).not.toHaveProperty('codeTypeArbitrage');
});

test.each([
  [4, [4, 1], [30, 70]],
  [undefined, [4, 1], [60, 40]],
  [0, [4, 1], [60, 40]],
  [0, [1, 0], [60, 40]],
])('the shares of a grid at step %s of %s', (flag, unites, expected) => {
  const series = [
    { name: 'A', ssri: 1, taux: [30, 60] },
    { name: 'B', ssri: 5, taux: [70, 40] },
    { name: 'C', ssri: 7, taux: [0, 0] },
  ];
  const grille = { profilRisque: '', dateHorizon: '', dates: unites.map((unite) => ({ unite })), flag, series };
  expect(getPlacementsGrille(grille).map(({ part }) => part)).toEqual(expected);
});

test.each([
  ['it holds what its grid wants', 'DR', 'E', { A: 60, B: 40 }, true],
  ['prices have moved it a little', 'DR', 'E', { A: 61, B: 39 }, true],
  ['prices have moved it further', 'DR', 'E', { A: 61.1, B: 38.9 }, false],
  ['it lacks a fund', 'DR', 'E', { A: 60 }, false],
  ['it holds another fund', 'DR', 'E', { A: 60, B: 40, C: 2 }, false],
  ['another profile wants the same', 'DR', 'P', { A: 60, B: 40 }, false],
  ['another mode wants the same', 'GE', 'E', { A: 60, B: 40 }, false],
  ['free management', 'LS', '', { A: 60, B: 40 }, false],
])('a contract that is managed as it is asked for: %s', (_, mode, codeProfilInvestissement, parts, expected) => {
  const codeInvestissement = mode as 'DR' | 'GE' | 'LS';
  const tenus = Object.entries(parts).map(([code, part]) => support(code, part));
  const placements = Object.entries({ A: 60, B: 40 }).map(([code, part]) => ({ ...support(code), part }));
  const actuelle = {
    codeInvestissement: mode === 'LS' ? 'LS' : 'DR',
    codeProfilInvestissement: mode === 'LS' ? '' : 'E',
  };
  const gestion = { codeInvestissement, codeProfilInvestissement };
  expect(isGestionActuelle({ gestion }, actuelle, tenus, placements)).toBe(expected);
});
