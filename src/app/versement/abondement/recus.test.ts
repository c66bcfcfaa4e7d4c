import { expect, test } from 'vitest';
import { type LigneAbondement } from '@app/core/versement/abondement.model';
import { getLibelleOrigine, getOriginesRecues } from './recus';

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
