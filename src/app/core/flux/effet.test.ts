import { expect, test } from 'vitest';
import { getPartDisponible, getRisque } from './effet';

test.each([
  [[{ montant: 100, SRRI: 4 }], 4],
  [
    [
      { montant: 75, SRRI: '1' },
      { montant: 25, SRRI: 7 },
    ],
    3,
  ],
  [
    [
      { montant: 50, SRRI: 4 },
      { montant: 0, SRRI: undefined },
    ],
    4,
  ],
  [
    [
      { montant: 50, SRRI: 4 },
      { montant: 50, SRRI: '0 - Non Communiqué' },
    ],
    undefined,
  ],
  [[], undefined],
])('the risk of %j is %s', (fonds, risque) => expect(getRisque(fonds)).toBe(risque));

test('what was available leaves in proportion', () => {
  const echeances = [
    { montant: 600 },
    { dateEcheance: '2026-01-01T00:00:00.000+0100', montant: 200 },
    { dateEcheance: '2031-06-01T00:00:00.000+0100', montant: 200 },
  ];
  expect(getPartDisponible(1000, echeances, '2026-12-23')).toBe(800);
  expect(getPartDisponible(33.33, echeances, '2026-12-23')).toBe(26.67);
});
