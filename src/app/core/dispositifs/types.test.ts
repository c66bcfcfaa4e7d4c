import { getFamille } from './types';

test.each([
  ['ES', 'PERCO', 'es'],
  ['ER', 'PEE', 'er'],
  ['RC', 'NEUF', 'er'],
  ['PER', undefined, 'er'],
  ['NEUF', 'TITRES', 'hes'],
  [undefined, 'CET', 'es'],
  [undefined, 'ART 83', 'er'],
  [undefined, 'NEUF', undefined],
])('a plan of group %s and type %s is of the family %s', (codeRegroupement, typeDispositif, famille) => {
  expect(getFamille({ codeRegroupement, typeDispositif })).toBe(famille);
});
