import { type PositionFonds } from '@app/core/dispositifs';
import { expect, test } from 'vitest';
import { trier, VALEURS } from './tri';

const fonds = (fond: Partial<PositionFonds>) =>
  ({ SRRI: 3, performanceDtoList: [{ codeDonnee: 'BIP_PERF_1Y_N', valeur: 2.5 }], ...fond }) as PositionFonds;

test.each([
  [{ libelleFonds: 'Monétaire' }, 3, 2.5],
  [{ libelleFonds: 'SUPPORT EURO' }, undefined, undefined],
  [{ libelleFonds: 'Compte', nature: 'CCB' }, undefined, undefined],
])('risk and performance of %o', (fond, risque, perf) => {
  expect(VALEURS.levelOfRisk(fonds(fond))).toBe(risque);
  expect(VALEURS.perf1(fonds(fond))).toBe(perf);
});

test('names and how long money should stay are sorted as people count', () => {
  const list = ['10 ans', '3 ans'].map((horizonPlacement) => fonds({ idFonds: horizonPlacement, horizonPlacement }));
  expect(trier(list, 'horizonPlacement', true).map(({ idFonds }) => idFonds)).toEqual(['3 ans', '10 ans']);
});

test('a fund without the figure comes last, whichever way', () => {
  const list = [fonds({ idFonds: 'A', nature: 'CCB' }), fonds({ idFonds: 'B', SRRI: 2 }), fonds({ idFonds: 'C' })];
  expect(trier(list, 'levelOfRisk', true).map(({ idFonds }) => idFonds)).toEqual(['B', 'C', 'A']);
  expect(trier(list, 'levelOfRisk', false).map(({ idFonds }) => idFonds)).toEqual(['C', 'B', 'A']);
});
