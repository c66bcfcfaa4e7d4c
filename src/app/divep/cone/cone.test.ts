import { expect, test } from 'vitest';
import { type Cone, getGraphiqueCone, getIssues } from './cone';

const serie = [1, 2, 3, 4, 5].map((pente) => ({ data: Array.from({ length: 121 }, (_, mois) => 1000 + pente * mois) }));
const cone: Cone = { serie, duree: 8, montant: 1000 };

test('a range is drawn over years 0 to 10, the horizon two years before its end, with the same figures in the table', () => {
  const textes = { annee: 'Année', lignes: ['A', 'B', 'C', 'D'] };
  const { config, table } = getGraphiqueCone(cone, 'fr-FR', textes);
  const lignes = config.data.datasets.map(({ data }) => data as { x: number; y: number }[]);
  expect(lignes[0].map(({ x }) => x)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
  expect(lignes.map((ligne) => ligne.at(-1))).toEqual([
    { x: 10, y: 1240 },
    { x: 10, y: 1360 },
    { x: 10, y: 1480 },
    { x: 10, y: 1600 },
    { x: 10, y: 1000 },
    { x: 8, y: 1600 },
  ]);
  expect(table.lignes).toHaveLength(11);
  expect(table.lignes.at(-1)!.join(' ').replace(/\s/g, ' ')).toBe('10 1 240 € 1 360 € 1 480 € 1 600 €');
});

test('a series that ends within a year is drawn up to its last full one', () => {
  const courte = { ...cone, serie: serie.map(({ data }) => ({ data: data.slice(0, -1) })) };
  const { config } = getGraphiqueCone(courte, 'fr-FR', { annee: 'Année', lignes: ['A', 'B', 'C', 'D'] });
  expect(config.data.datasets.map(({ data }) => (data.at(-1) as { x: number }).x)).toEqual([9, 9, 9, 9, 10, 8]);
});

test.each([
  [8, '1 192 €'],
  [2.5, '1 060 €'],
])('after %d years the worst outcome starts at %s', (duree, de) =>
  expect(getIssues({ ...cone, duree }, 'fr-FR')[0].de.replace(/\s/g, ' ')).toBe(de),
);
