import { expect, test } from 'vitest';
import { getImpot } from './impot';

test.each([
  ['VVDF', undefined, 'tout'],
  ['VVDF', 'HA_RESIDENCE_PRINCIPALE', 'tout'],
  ['VVDF', 'INVALIDITE', 'aucun'],
  ['VVNDF', undefined, 'gains'],
  ['VVNDF', 'SURENDETTEMENT', 'aucun'],
  ['ES', undefined, 'aucun'],
  [undefined, undefined, 'aucun'],
])('income tax on what is withdrawn from the pocket %s after %s: %s', (naturePoche, cas, impot) => {
  expect(getImpot({ naturePoche }, cas)).toBe(impot);
});
