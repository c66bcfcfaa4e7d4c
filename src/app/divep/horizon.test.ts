import { expect, test } from 'vitest';
import { getAnneesJusqua, getHorizonRestant, getMoisDansAnnees, getMoisOfferts } from './horizon';

const QUINZE_MARS = new Date('2025-03-15');

test.each([
  ['2027-03-01', 2],
  ['2026-04-01', 2],
  ['2027-06-01', 3],
  [getMoisDansAnnees(QUINZE_MARS, 8), 8],
])('%s is %d years away', (mois, annees) => expect(getAnneesJusqua(QUINZE_MARS, mois)).toBe(annees));

test('months are offered from the shortest to the longest horizon', () => {
  const [min, max] = [1, 10].map((annees) => getMoisDansAnnees(QUINZE_MARS, annees));
  expect([min, max]).toEqual(['2026-03-01', '2035-03-01']);
  expect(getMoisOfferts(2026, min, max)[0]).toBe('2026-03-01');
  expect(getMoisOfferts(2035, min, max)).toEqual(['2035-01-01', '2035-02-01', '2035-03-01']);
});

test.each([
  [{ dtEcheanceProjet: '2027-09-01T00:00:00.000+0000' }, 2.5, false],
  [{ dtEcheanceProjet: '2026-03-01T00:00:00.000+0000' }, 1, false],
  [{ dtEcheanceProjet: '2025-09-01T00:00:00.000+0000', dureeProjet: 60 }, 1, true],
  [{ dtEcheanceProjet: '2024-09-01T00:00:00.000+0000' }, 1, true],
  [{ dureeProjet: 30 }, 2.5, false],
  [{}, 1, true],
])('a project with %j is worked out over %d years; for want of less: %s', (projet, duree, isSousUnAn) =>
  expect(getHorizonRestant(QUINZE_MARS, projet)).toEqual({ duree, isSousUnAn }),
);
