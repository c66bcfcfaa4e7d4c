import { expect, test } from 'vitest';
import { getGroupeVise, type GroupeFonds } from './regles-abondement';

const groupe = (idRegle: string, ...ids: string[]): GroupeFonds => ({
  listeFondsDto: ids.map((id) => ({ id, libelle: id })),
  abondementRegleDto: { id: idRegle, listeAbondementRegleTrancheDto: [] },
});
const GROUPES = [groupe('R1', 'A', 'B'), groupe('R2', 'B', 'C'), groupe('R3'), { listeFondsDto: [] }];

test.each([
  ['the group of a fund', { idFond: 'A' }, 'R1'],
  ['the later of two groups', { idFond: 'B' }, 'R2'],
  ['the group of a rule', { idRegle: 'R3' }, 'R3'],
  ['no group for a fund that none has', { idFond: 'Z' }, undefined],
  ['no group when nothing was asked', {}, undefined],
])('%s', (_, asked, expected) => {
  expect(getGroupeVise(GROUPES, asked)?.abondementRegleDto?.id).toBe(expected);
});
