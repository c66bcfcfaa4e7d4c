import { expect, test } from 'vitest';
import { type Destination } from '../../destinations';
import { getProposables, isExclusif } from './plans-prime';

const PLANS = (['RSP', 'PEE', 'PERCO', 'ART 83'] as const).map((typeDispositif) => ({
  cle: typeDispositif,
  typeDispositif,
})) as Destination[];

test.each([
  ['the blocked account alone', { RSP: 100 }, false],
  ['the blocked account and savings', { RSP: 50, PEE: 50 }, false],
  ['savings and retirement', { PEE: 50, PERCO: 50 }, false],
  ['the blocked account and retirement', { RSP: 50, PERCO: 50 }, true],
  ['retirement, and nothing for the blocked account', { RSP: 0, PERCO: 50 }, false],
])('a bonus for %s: too much for an employer that allows one of them is %s', (_, lignes, expected) =>
  expect(isExclusif(lignes, PLANS)).toBe(expected),
);

test.each([
  [false, ['RSP', 'PEE', 'PERCO']],
  [true, ['RSP', 'PEE']],
])(
  'no insured contract is proposed for a bonus, nor older retirement plans where the employer says so: %s',
  (sans, cles) => expect(getProposables(PLANS, sans).map(({ cle }) => cle)).toEqual(cles),
);
