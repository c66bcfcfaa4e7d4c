import { uneOperation } from '@app/core/operation/operation.testing';
import { expect, test } from 'vitest';
import { getAnneePas } from './lignes-operation';

test.each([
  ['2024-01-01T00:00:00.000Z', 500, 2024],
  ['2024-01-01T00:00:00.000Z', 0, undefined],
  [undefined, 500, undefined],
])('tax on what was booked on %s, base %s', (dateComptabilisation, assiettePas, annee) => {
  expect(getAnneePas(uneOperation({ dateComptabilisation, listPAS: [{ assiettePas }] }))).toBe(annee);
});
