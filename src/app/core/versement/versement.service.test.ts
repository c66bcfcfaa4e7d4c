import { expect, test } from 'vitest';
import { type Plan } from '../dispositifs/dispositifs.model';
import { type Operation } from '../operation/operation.model';
import { getEmployeurVerse, isUnDe, type VersementProgramme } from './versement.service';

test.each([
  ['the first of them', { idOpeInd: 'VVP1', codeLibelleComm: 'VV' }, true],
  ['a later one', {}, true],
  ['a single payment of the same amount', { codeLibelleComm: 'VV' }, false],
  ['one of another amount', { montantBrut: 60 }, false],
  ['one into another plan', { instructions: [{ idDispositif: 'B' }] }, false],
])('regular payments, and %s', (_, changes, attendu) => {
  const prochain = '2026-03-15T00:00:00.000Z';
  const reguliers = { idOperation: 'VVP1', idDispositif: 'A', montantNet: 50, dateProchainInvestissement: prochain };
  const debit = { idOpeInd: '2', codeLibelleComm: 'VV_PROG', montantBrut: 50, instructions: [{ idDispositif: 'A' }] };
  expect(isUnDe(reguliers, { ...debit, ...changes } as Operation)).toBe(attendu);
});

test.each([
  ['2', '2'],
  [undefined, '1'],
])('regular payments that name the employer %s are made with %s', (idEntreprise, employeur) => {
  const versement = { idDispositif: 'P', idEntreprise } as VersementProgramme;
  expect(getEmployeurVerse(versement, [{ idDispositif: 'P', idEntreprise: '1' }] as Plan[])).toBe(employeur);
});
