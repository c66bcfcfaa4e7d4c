import { expect, test } from 'vitest';
import { type Plan } from '@app/core/dispositifs';
import { type Entreprise } from '@app/core/entreprise';
import { getColorType, getSeries, isProfilModifiable } from './grille';

test.each([
  { classes: [7, 6, 5, 3, 2], expected: ['high', 'high', 'high', 'avg', 'low'] },
  { classes: [4, 3, 1], expected: ['high', 'avg', 'low'] },
])('levels of $classes', ({ classes, expected }) => {
  expect(classes.map((ssri) => getColorType(ssri, classes[0], classes[classes.length - 1]))).toEqual(expected);
});

test('the riskiest first, each stronger than the one before in its level', () => {
  const series = [2, 7, 6].map((ssri) => ({ name: String(ssri), ssri, taux: [1] }));
  expect(getSeries({ series }, '#000000').map(({ name, couleur }) => [name, couleur])).toEqual([
    ['7', '#00000080'],
    ['6', '#000000ff'],
    ['2', '#babecdff'],
  ]);
});

const COMPLET = { profilDeRisque: 'Prudent', dateHorizonPlacement: '2041-09-01' };
test.each<[string, Partial<Plan>, boolean, boolean]>([
  ['a plan', { profilePilotageDto: COMPLET }, true, true],
  ['a contract', { profilePilotageDto: COMPLET, isContrat: true }, true, false],
  ['a plan whose employer lets nobody change it', { profilePilotageDto: COMPLET }, false, false],
  ['the same, without a date', { profilePilotageDto: { profilDeRisque: 'Prudent' } }, false, true],
  ['the same, without anything', {}, false, true],
])('%s: can its profile be changed?', (_, changes, flagInternetPilotage, expected) => {
  const plan = { idEntreprise: '1', isContrat: false, grillesPilotageDto: [{}], ...changes } as Plan;
  const employeur = { idEntreprise: '1', habilitationEntreprise: { flagInternetPilotage } } as Entreprise;
  expect(isProfilModifiable(plan, [employeur])).toBe(expected);
});
