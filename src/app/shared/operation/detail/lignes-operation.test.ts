import { type Operation } from '@app/core/operation';
import { uneOperation } from '@app/core/operation/operation.testing';
import { expect, test } from 'vitest';
import { getAnneePas, getLignesOperation, getMontantPrincipal } from './lignes-operation';

const paye = (montant: number) => ({ type: 'ENTPAY' as const, nomBeneficiaire: '', montant });
test.each<[string, Partial<Operation>, boolean, string]>([
  [
    'a switch, with the top-up',
    { type: 'ARB', montantNet: 100, montantNetAbondement: 20.5 },
    false,
    'mtbrut_arb 120.5',
  ],
  [
    'a bonus, figures as text',
    { statut: 'CPTA', montantNet: '100' as never, montantNetAbondement: 50 },
    false,
    'place 150',
  ],
  [
    'a bonus of which a part is paid out',
    { statut: 'FIN_SAISIE', montantNet: 1000, montantNetAbondement: 364.22, reglements: [paye(333.33)] },
    false,
    'a_placer 1030.89',
  ],
  ['a bonus that is all paid out', { statut: 'CPTA', montantNet: 1000, reglements: [paye(1000)] }, false, 'recu 1000'],
  ['a bonus that waits for a choice', { statut: 'EN_COURS', montantNet: 1000 }, false, 'montant 1000'],
  [
    'a payment, as it was paid',
    { montantNet: 97, montantNetAbondement: 50, reglements: [{ type: 'PRELEV', nomBeneficiaire: '', montant: 100 }] },
    false,
    'verse 100',
  ],
  ['a transfer, without it', { type: 'TRSF', montantNet: 100, montantNetAbondement: 20 }, false, 'montant 100'],
  ['a withdrawal', { type: 'RACH_AE', montantNet: 980.4, montantNetEstime: 1 }, false, 'recevez 980.4'],
  [
    'one that pays a debt first',
    { type: 'RACH_AE', montantNet: 499.05, reglements: [{ type: 'CREANCE', nomBeneficiaire: '', montant: 40.5 }] },
    false,
    'recevez 458.55',
  ],
  ['one that is not worked out', { type: 'RACH_AE', montantNet: 0, montantNetEstime: 9 }, false, 'recevez 9'],
  ['one that has not left', { type: 'RACH_AE', montantNet: 980.4 }, true, 'recevez 980.4'],
])('the amount of %s', (_, changes, fromSimulation, expected) => {
  const { label, valeur } = getMontantPrincipal(uneOperation(changes), fromSimulation)!;
  expect(`${label.split('.').at(-1)} ${valeur}`).toBe(expected);
});

const frais = [1.5, 2.25].map((montantTTC) => ({ nomProduit: 'FRAIS', type: 'FRAIS', montantTTC }));
test.each<[Operation['type'], Operation['frais'], unknown]>([
  ['ARB', frais, 3.75],
  ['ARB', [], 0],
  ['SOUS', undefined, 0],
  ['RACH_HE', frais, 3.75],
  ['RACH_HE', [], undefined],
])('fees of %s with %j', (type, des, expected) => {
  const lignes = getLignesOperation(uneOperation({ type, frais: des }));
  expect(lignes.find(({ label }) => label.endsWith('.fraisprelevsoc'))?.valeur).toBe(expected);
});

test.each([
  ['2024-01-01T00:00:00.000Z', 500, 2024],
  ['2024-01-01T00:00:00.000Z', 0, undefined],
  [undefined, 500, undefined],
])('tax on what was booked on %s, base %s', (dateComptabilisation, assiettePas, annee) => {
  expect(getAnneePas(uneOperation({ dateComptabilisation, listPAS: [{ assiettePas }] }))).toBe(annee);
});
