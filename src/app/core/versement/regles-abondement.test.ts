import { expect, test, vi } from 'vitest';
import { type Entreprise } from '../entreprise/entreprise.model';
import { dateIsInBetween, getGroupeVise, type GroupeFonds } from './regles-abondement';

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

test.each([
  ['2026-01-01', '2026-12-31', true],
  ['2026-12-31', '2027-12-31', true],
  ['2026-01-01', '2026-12-30', false],
  ['2027-01-01', '2027-12-31', false],
  ['2027-01-01', undefined, true],
])('from %s to %s the top-up period runs on the afternoon of 31 December: %s', (debut, fin, runs) => {
  vi.useFakeTimers({ now: new Date('2026-12-31T16:00:00Z') });
  const jour = (date?: string) => date && `${date}T00:00:00.000+0000`;
  const parametreAbondement = { dateDebutPeriodeAbd: jour(debut), dateFinPeriodeAbd: jour(fin) };
  expect(dateIsInBetween({ parametreAbondement } as Entreprise)).toBe(runs);
  vi.useRealTimers();
});
