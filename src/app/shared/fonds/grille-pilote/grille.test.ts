import { expect, test } from 'vitest';
import { getColorType, getSeries } from './grille';

test.each([
  { classes: [7, 6, 5, 3, 2], expected: ['high', 'high', 'high', 'avg', 'low'] },
  { classes: [4, 3, 1], expected: ['high', 'avg', 'low'] },
])('levels of $classes', ({ classes, expected }) => {
  expect(classes.map((ssri) => getColorType(ssri, classes[0], classes[classes.length - 1]))).toEqual(expected);
});

test('the riskiest first, each stronger than the one before in its level', () => {
  const series = [2, 7, 6].map((ssri) => ({ name: String(ssri), ssri, taux: [1] }));
  expect(getSeries({ series }, '#000000').map(({ name, couleur }) => [name, couleur])).toEqual([
    ['7', '#00000080'],
    ['6', '#000000ff'],
    ['2', '#babecdff'],
  ]);
});
