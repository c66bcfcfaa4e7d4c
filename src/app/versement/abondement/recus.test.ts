import { expect, test } from 'vitest';
import { type LigneAbondement } from '@app/core/versement/abondement.model';
import { type Instruction, type Operation } from '@app/core/operation';
import { getAjoutPrevu, getLibelleOrigine, getOriginesRecues } from './recus';

test.each([
  ['PERIODIQUE', undefined, 'abduni'],
  ['NORMAL', 'INT', 'intr'],
  ['CET', 'VV', 'tcetperco'],
  ['CET', 'INT', 'autre'],
  ['EXC', 'RSP', 'primeexcep'],
  ['NORMAL', undefined, 'autre'],
  [undefined, 'VV', 'versvol'],
] as const)('%s, %s: %s', (cadre, oav, expected) => {
  expect(getLibelleOrigine({ cadre, oav })).toBe(`abondement#ui.page.abondement.${expected}`);
});

test('one line for each origin, named as its first', () => {
  const ligne = (oav: 'VV' | 'INT', cadre: 'NORMAL' | 'CET', montantNet: number, codeDispositifMetier = 'P') =>
    ({ oav, cadre, montantNet, codeDispositifMetier }) as LigneAbondement;
  const lignes = [
    ligne('VV', 'NORMAL', 120.5),
    ligne('VV', 'CET', 79.5),
    ligne('INT', 'NORMAL', 1),
    ligne('VV', 'NORMAL', 9, 'Q'),
  ];
  expect(getOriginesRecues(lignes, 'P')).toEqual([
    { libelle: 'abondement#ui.page.abondement.versvol', montant: 200 },
    { libelle: 'abondement#ui.page.abondement.intr', montant: 1 },
  ]);
});

const CHEQUE: Partial<Operation> = { reglements: [{ type: 'CHQIN', nomBeneficiaire: '', montant: 100 }] };

test.each<[string, Partial<Operation>, number]>([
  ['a cheque that could have come at once', { ...CHEQUE, dateDeLaDemande: '2026-12-29' }, 90.3],
  ['a cheque that is placed next year whenever it comes', { ...CHEQUE, dateDeLaDemande: '2026-12-30' }, 0],
  [
    'a cheque into a fund whose weekly price comes next year',
    { ...CHEQUE, dateDeLaDemande: '2026-12-28', instructions: [{ periodVLFonds: 'hebdomadaire' }] as Instruction[] },
    0,
  ],
  ["last year's cheque", { ...CHEQUE, dateDeLaDemande: '2025-12-10', datePrevComptaFCP: '2026-01-06' }, 90.3],
  ['one that is placed this year', { datePrevComptaFCP: '2026-12-31' }, 90.3],
  ['one that is placed next year', { datePrevComptaFCP: '2027-01-04' }, 0],
  ["another employer's", { idEnt: '2' }, 0],
  ['a letter without an answer', { casDeGestion: 'INT', statut: 'EN_COURS' }, 0],
  ['a switch, whose share was added long ago', { type: 'ARB' }, 0],
])('what is under way brings of the top-up: %s', (_, ordre, attendu) => {
  const versement = {
    type: 'SOUS',
    statut: 'VALIDE',
    idEnt: '1',
    montantBrutAbondement: 100,
    montantNetAbondement: 90.3,
  };
  expect(getAjoutPrevu([{ ...versement, ...ordre } as Operation], '1', 2026)).toBe(attendu);
});
