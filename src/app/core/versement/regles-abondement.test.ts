import { expect, test, vi } from 'vitest';
import { type Entreprise } from '../entreprise/entreprise.model';
import { getAbondement, getGroupeVise, type GroupeFonds } from './regles-abondement';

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

const employeur = (parametreAbondement: Entreprise['parametreAbondement'], droits: Droits = {}) => ({
  parametreAbondement,
  habilitationEntreprise: { flagCommunicationAbd: true, flagSimulateurAbd: true, ...droits },
});
type Droits = Entreprise['habilitationEntreprise'];
const jour = (date?: string) => date && `${date}T00:00:00.000+0000`;
const periode = (debut: string, fin?: string) =>
  employeur({ dateDebutPeriodeAbd: jour(debut), dateFinPeriodeAbd: jour(fin) });

test.each<[string, Parameters<typeof getAbondement>[0], string]>([
  ['on the last day of the period', { entreprise: periode('2026-01-01', '2026-12-31') }, 'chiffre'],
  ['on its first day', { entreprise: periode('2026-12-31', '2027-12-31') }, 'chiffre'],
  ['after the period', { entreprise: periode('2026-01-01', '2026-12-30') }, 'aucun'],
  ['before it', { entreprise: periode('2027-01-01', '2027-12-31') }, 'aucun'],
  ['without an end', { entreprise: periode('2027-01-01') }, 'chiffre'],
  ['none at all', { entreprise: employeur({ modeAbondement: 'SANS_ABD' }) }, 'aucun'],
  ['worked out by the employer', { entreprise: employeur({ modeAbondement: 'ENT_CALC' }) }, 'ailleurs'],
  [
    'worked out there, and not told',
    { entreprise: employeur({ modeAbondement: 'ENT_CALC' }, { flagCommunicationAbd: false }) },
    'tu',
  ],
  ['not told', { entreprise: employeur({}, { flagCommunicationAbd: false }) }, 'tu'],
  ['told by rules alone', { entreprise: employeur({}, { flagSimulateurAbd: false }) }, 'dit'],
  ['an employer that was left', { entreprise: employeur({}), emploi: { statut: 'SORTI' } }, 'aucun'],
  ['regular payments', { entreprise: employeur({}), rythme: 'programme' }, 'aucun'],
  ['funds that earn none', { entreprise: employeur({}), isAbondable: false }, 'aucun'],
  ['an employer that is not known', {}, 'aucun'],
])("the employer's top-up on the afternoon of 31 December: %s", (_, situation, expected) => {
  vi.useFakeTimers({ now: new Date('2026-12-31T16:00:00Z') });
  expect(getAbondement(situation)).toBe(expected);
  vi.useRealTimers();
});
