import { expect, test } from 'vitest';
import { getNoticePacte } from './notice';

const deploye = { flagDeployePacte: true };

test.each([
  ['PEE', { ...deploye }, undefined, 'conforme'],
  ['PERCO', { ...deploye, naturePoche: 'VVDF' }, undefined, 'conforme_deductible'],
  ['ART 83', { ...deploye }, true, 'conforme_deductible'],
  ['ART 83', { ...deploye }, false, 'conforme'],
  ['ART 83', {}, true, 'contrat_a_venir'],
  ['PERCO', {}, undefined, 'perco_a_venir'],
  ['PEE', {}, undefined, undefined],
])('%s %o with the choice %s: %s', (typeDispositif, plan, choix, notice) => {
  expect(getNoticePacte({ typeDispositif, isContrat: typeDispositif === 'ART 83', ...plan }, choix)).toBe(notice);
});
