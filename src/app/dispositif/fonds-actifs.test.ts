import { expect, test } from 'vitest';
import { type PositionFonds } from '@app/core/dispositifs/dispositifs.model';
import { getFondsActifs } from './fonds-actifs';

const fonds = (idFonds: string, mtBrut?: number, mtPMV?: number) =>
  ({ idFonds, mtBrut, mtPMV, mtBrutDispo: 0, nbParts: 1, positionSalarieFondsEchDto: [] }) as unknown as PositionFonds;

test('a fund held in two plans is one line, money lent has no gain, and the plans stay as they were', () => {
  const plans = [
    { positionsSalarieFondsDto: [fonds('A', 100.1, 10), fonds('B', 50), fonds('C', 0)] },
    { positionsSalarieFondsDto: [fonds('A', 0.2, -1), { ...fonds('PRET', 10, 5), nature: 'CCB' }] },
  ];
  const before = structuredClone(plans);
  expect(
    getFondsActifs(plans).map(({ idFonds, mtBrut, mtPMV, pourcentageSupport }) => [
      idFonds,
      mtBrut,
      mtPMV,
      pourcentageSupport,
    ]),
  ).toEqual([
    ['A', 100.3, 9, 62.57],
    ['B', 50, undefined, 31.19],
    ['PRET', 10, undefined, 6.24],
  ]);
  expect(plans).toEqual(before);
});

test('a fund whose amount nobody knows is there without one, and no share is told', () => {
  const plans = [
    { positionsSalarieFondsDto: [fonds('A'), fonds('B', 50)] },
    { positionsSalarieFondsDto: [fonds('A', 1)] },
  ];
  expect(getFondsActifs(plans)).toMatchObject([
    { idFonds: 'B', mtBrut: 50, pourcentageSupport: undefined },
    { idFonds: 'A', mtBrut: undefined, pourcentageSupport: undefined },
  ]);
});

test('equal shares are not made to add up', () => {
  const thirds = getFondsActifs([{ positionsSalarieFondsDto: ['A', 'B', 'C'].map((id) => fonds(id, 10)) }]);
  expect(thirds.map(({ pourcentageSupport }) => pourcentageSupport)).toEqual([33.33, 33.33, 33.33]);
});
