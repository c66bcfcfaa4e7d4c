import { expect, test } from 'vitest';
import { getImpot, getImpotPoche } from './impot';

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

test.each([
  ['VVDF', 'INVALIDITE', 0, 900, 'aucun'],
  ['VVDF', 'INVALIDITE', 300, 900, 'partie'],
  ['VVDF', 'INVALIDITE', 300, 0, 'tout'],
  ['VVDF', 'HA_RESIDENCE_PRINCIPALE', 300, 900, 'tout'],
  ['VVNDF', 'INVALIDITE', 300, 900, 'gains'],
  ['ES', 'INVALIDITE', 300, 900, 'aucun'],
])('the pocket %s after %s, with %d € available before and %d € released: %s', (naturePoche, cas, ...reste) => {
  const [mtBrutDispo, mtBrutIndispo, impot] = reste;
  const fonds = [{ idFonds: 'A', libelleFonds: '', mtBrutDispo, mtBrutIndispo, nbPartsDispo: 1, nbPartsIndispo: 1 }];
  expect(getImpotPoche({ naturePoche, fonds }, cas)).toBe(impot);
});
