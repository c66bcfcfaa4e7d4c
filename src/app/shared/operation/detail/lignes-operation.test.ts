import { uneOperation } from '@app/core/operation/operation.testing';
import { expect, test } from 'vitest';
import {
  getEtapesOperation,
  getEtapesPer,
  type Operation,
  type OperationPer,
  type OperationPerResume,
} from '@app/core/operation';
import { type Reglement } from '@app/core/operation/operation.model';
import { getAnneePas, getLignesOperation, getLignesPer, getTitreMontant, sansEtapes } from './lignes-operation';

test.each([
  ['2024-01-01T00:00:00.000Z', 500, 2024],
  ['2024-01-01T00:00:00.000Z', 0, undefined],
  [undefined, 500, undefined],
])('tax on what was booked on %s, base %s', (dateComptabilisation, assiettePas, annee) => {
  expect(getAnneePas(uneOperation({ dateComptabilisation, listPAS: [{ assiettePas }] }))).toBe(annee);
});

test('a state that nobody knows promises nothing, and tells nothing as done', () => {
  const statut = 'REJET' as Operation['statut'];
  const retrait = uneOperation({ type: 'RACH_AE', casDeGestion: 'PARTIEL', statut, montantNet: 80 });
  expect(getTitreMontant(retrait, true)).toBe('journal#ui.page.journal.op.montant');
  expect(getEtapesOperation(retrait, {})).toEqual([]);
  const versement = { codeTypeVersement: 'VVL', codeModePaiement: 'PRELEV', codeStatutDemande: statut };
  expect(getEtapesPer({ versement } as OperationPer, {} as OperationPerResume)).toEqual([]);
});

test.each<[boolean, boolean, string, Reglement['type']?]>([
  [false, false, 'recevez'],
  [false, true, 'recevez'],
  [true, false, 'recu'],
  [true, true, 'montant'],
  [true, false, 'montant', 'CHQOUT'],
])('a withdrawal that is over (%s), to another country (%s): %s', (isFait, isEtranger, titre, type = 'VIROUT') => {
  const reglements = [{ type, nomBeneficiaire: '' }];
  const retrait = uneOperation({ type: 'RACH_AE', casDeGestion: 'PARTIEL', montantNet: 80, reglements });
  expect(getTitreMontant(retrait, isFait, isEtranger)).toBe(`journal#ui.page.journal.op.${titre}`);
});

const FAIT = { statut: 'CPTA', dateComptabilisation: '2026-03-24' } as const;
test.each([
  ['its stages tell them', { type: 'ARB', ...FAIT } as const, []],
  ['no stage does', { type: 'OST', ...FAIT } as const, ['dateCompta', 'ref']],
])('the days and the reference of an operation stand once: %s', (_, changes, attendues) => {
  const operation = uneOperation(changes);
  const etapes = getEtapesOperation(operation, {});
  const lignes = sansEtapes(getLignesOperation(operation, 'terminee'), etapes);
  const noms = lignes.map(({ label }) => label.split('.').at(-1));
  expect(noms.filter((nom) => ['datede', 'dateCompta', 'ref'].includes(nom!))).toEqual(attendues);
});

test.each([
  ['INTERNET', 'SOUS', ['quor-core:bdb#ui.page.versement-pel.codeCanalOperation.INTERNET']],
  ['DEFAUT', 'SOUS', []],
  // Nobody has asked for what becomes of a fund.
  ['INTERNET', 'OST', []],
] as const)('the way in which an operation was asked for: %s, %s', (canalValidation, type, attendu) => {
  const lignes = getLignesOperation(uneOperation({ type, ...FAIT, canalValidation }), 'terminee');
  expect(lignes.flatMap(({ label, valeur }) => (label.endsWith('.canal') ? valeur : []))).toEqual(attendu);
});

test.each([
  ['the saver', 'VVL', ['datede', 'canal']],
  ['the employer, whom nobody has asked', 'COT', ['date']],
])('a payment into a contract comes from %s', (_, codeTypeVersement, attendues) => {
  const versement = { codeTypeVersement, dateDemandeVersement: '2026-12-11', codeCanalOperation: 'INTERNET' };
  const lignes = getLignesPer({ versement } as OperationPer, {} as OperationPerResume);
  expect(lignes.map(({ label }) => label.split('.').at(-1))).toEqual(attendues);
});

test.each([
  [31.7763, ['partsechues', 'dateattente']],
  [0, []],
])('savings that fell due, of which %d parts were left: how many, and since when', (nbPartsSource, attendues) => {
  const echue = { nbPartsSource, montantSource: nbPartsSource } as Operation['specifiqueEcheanceLegale'];
  const operationCollective = { dateAttente: '2026-03-05' } as Operation['operationCollective'];
  const operation = uneOperation({ type: 'ECHLEG', specifiqueEcheanceLegale: echue, operationCollective });
  const noms = getLignesOperation(operation, 'annulee').map(({ label }) => label.split('.').at(-1)!);
  expect(noms.filter((nom) => ['partsechues', 'dateattente'].includes(nom))).toEqual(attendues);
});
