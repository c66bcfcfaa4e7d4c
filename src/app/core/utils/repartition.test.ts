import { expect, test } from 'vitest';
import {
  ceder,
  changerUnite,
  getDefautRepartition,
  getEuros,
  getLimite,
  getMaximum,
  getRepartitionOfferte,
  getResteARepartir,
  getUniteChoisie,
  preremplir,
  type Repartition,
  type Total,
} from './repartition';

const euros = (lignes: Record<string, number>): Repartition => ({ unite: 'euros', lignes });
const pourcents = (lignes: Record<string, number>): Repartition => ({ unite: 'pourcentage', lignes });
const jours = (lignes: Record<string, number>): Repartition => ({ unite: 'jours', lignes });

test.each<[Total, Repartition, number]>([
  [1000, euros({ a: 600.1, b: 250.2 }), 149.7],
  [0.3, euros({ a: 0.1, b: 0.2 }), 0],
  [1000, pourcents({ a: 33.33, b: 33.33, c: 33.34 }), 0],
  [10.5, jours({ a: 2.5, b: 7 }), 1],
  [undefined, euros({ a: 50 }), 0],
  [undefined, pourcents({ a: 60 }), 40],
])('of %s, %j leaves %s', (total, repartition, reste) => expect(getResteARepartir(total, repartition)).toBe(reste));

test('percentages give euros that add up', () => {
  expect(getEuros(100.01, pourcents({ a: 33.33, b: 33.33, c: 33.34, d: 0 }))).toEqual({ a: 33.33, b: 33.33, c: 33.35 });
});

test('another unit and back changes nothing that was typed', () => {
  const typed = { a: 111.11, b: 111.11, c: 111.11 };
  const percent = changerUnite(333.33, euros(typed));
  expect(getResteARepartir(333.33, percent)).toBe(0);
  expect(getEuros(333.33, percent)).toEqual(typed);
  expect(changerUnite(333.33, percent).lignes).toEqual(typed);

  // Only the line that was changed meanwhile is worked out anew.
  const changed = { ...percent, lignes: { ...percent.lignes, c: 20 } };
  expect(changerUnite(333.33, changed).lignes).toEqual({ a: 111.11, b: 111.11, c: 66.67 });
  // Amounts of another total are forgotten.
  expect(getEuros(666.66, percent)).toEqual({ a: 222.2, b: 222.2, c: 222.26 });
});

test('whatever is typed, in whatever unit: all stays all, and lines come back as they were', () => {
  // A fixed sequence of chances: a failure can be seen again.
  let seed = 7;
  const upTo = (max: number) => (seed = (seed * 48271) % 2147483647) % (max + 1);
  for (let run = 0; run < 3000; run++) {
    const cents = 1 + upTo(10 ** (2 + upTo(6)));
    const total = cents / 100;
    let split = upTo(1) ? euros({}) : pourcents({});
    for (let step = 0; step < 6; step++) {
      // A few lines are typed, the last one takes the rest.
      let left = split.unite === 'euros' ? cents : 10_000;
      const lignes: Record<string, number> = { ...split.lignes };
      for (const cle of ['a', 'b', 'c', 'd']) {
        const typed = upTo(2) ? Math.round((lignes[cle] ?? 0) * 100) : upTo(left);
        const part = cle === 'd' ? left : Math.min(left, typed);
        lignes[cle] = part / 100;
        left -= part;
      }
      split = { ...split, lignes };
      const given = Object.values(getEuros(total, split)).map((part) => Math.round(part * 100));
      expect(given.reduce((a, b) => a + b, 0)).toBe(cents);
      expect(Math.min(...given)).toBeGreaterThanOrEqual(0);

      const other = changerUnite(total, split);
      expect(getResteARepartir(total, other)).toBe(0);
      expect({ a: 0, b: 0, c: 0, d: 0, ...changerUnite(total, other).lignes }).toEqual(lignes);
      expect(getEuros(total, other)).toEqual(getEuros(total, split));
      split = other;
    }
  }
});

test.each<[Total, Repartition, string]>([
  [100, euros({ a: 90 }), 'reste'],
  [100, euros({ a: 90, b: 11 }), 'trop'],
  [100, euros({ a: 99.5, b: 0.5 }), 'minimum'],
  [100, euros({ a: 99, b: 1 }), ''],
  [100, euros({ a: 49, b: 51 }), 'maximum'],
  [100, euros({ a: 50, gone: 50 }), 'reste'],
  [100, pourcents({ a: 100, b: 0 }), ''],
  [200, pourcents({ a: 50, b: 50 }), 'maximum'],
  [1, pourcents({ a: 0.1, b: 99.9 }), 'minimum'],
  [undefined, euros({}), 'vide'],
  [undefined, euros({ a: 3, b: 20 }), ''],
  [5, jours({ a: 2.5, b: 2.5 }), ''],
  [5, jours({ a: 2.7, b: 2.3 }), 'demi'],
])('of %s, %j: "%s"', (total, repartition, defaut) => {
  const lignes = [
    { cle: 'a', libelle: 'A' },
    { cle: 'b', libelle: 'B', min: 1, max: 50 },
  ];
  expect(getDefautRepartition(total, repartition, lignes)).toBe(defaut);
});

test.each<[Total, Repartition, number | undefined, Total]>([
  [100, euros({ a: 10, b: 30 }), undefined, 70],
  [100, euros({ a: 10, b: 30 }), 50, 50],
  [100, euros({ a: 10, b: 95 }), undefined, 5],
  [333, pourcents({ b: 30 }), 111, 33.33],
  [undefined, euros({ b: 30 }), undefined, undefined],
  [undefined, euros({ b: 30 }), 50, 50],
])('of %s, %j, limit %s: a can take %s', (total, repartition, max, expected) => {
  expect(getMaximum(total, repartition, { cle: 'a', libelle: 'A', max })).toBe(expected);
});

test.each([
  [1000, euros({}), 'minimum', 30],
  [700, pourcents({}), 'minimum', 4.29],
  [700, pourcents({}), 'maximum', 7.14],
] as const)('of %s, %j: the %s is told as %s', (total, repartition, defaut, expected) => {
  expect(getLimite(total, repartition, { cle: 'a', libelle: 'A', min: 30, max: 50 }, defaut)).toBe(expected);
});

test.each([
  ['they share the rest', { A: 50, B: 30, C: 70 }, { A: 50, B: 15, C: 35 }],
  ['get back what they gave', { A: 0, B: 15, C: 35 }, { A: 0, B: 30, C: 70 }],
  ['and take nothing when there is none', { A: 100, B: 30, C: 70 }, { A: 100, B: 0, C: 0 }],
  ['to the cent', { A: 0.01, B: 30, C: 70 }, { A: 0.01, B: 30, C: 69.99 }],
])('lines that were filled in give way: %s', (_, lignes, expected) => {
  expect(ceder(100, { ...preremplir(euros({ B: 30, C: 70 })), lignes }).lignes).toEqual(expected);
});

test('what is taken from one of them is left to the saver, and goes to no other', () => {
  const proposee = preremplir(euros({ B: 33.33, C: 33.34 }));
  expect(ceder(100, { ...proposee, lignes: { A: 0, ...proposee.lignes } }).lignes).toEqual({
    A: 0,
    B: 33.33,
    C: 33.34,
  });
});

test('a line that was filled in, and is offered no more, takes nothing back from the others', () => {
  const propose = preremplir(euros({ A: 50, B: 50 }));
  const offerte = getRepartitionOfferte(propose, [{ cle: 'B' }, { cle: 'C' }]);
  expect(ceder(100, { ...offerte, lignes: { ...offerte.lignes, C: 50 } }).lignes).toEqual({ B: 50, C: 50 });
});

test('lines that were filled in stay as they are in another unit', () => {
  const { proposee, ...tout } = preremplir(euros({ a: 642.85, b: 514.29, c: 342.86 }));
  const tapee = { ...proposee!, saisies: ['a'] };
  const sansA = changerUnite(1500, { ...tout, lignes: { ...tout.lignes, a: 0 }, proposee: tapee });
  expect(sansA.lignes).toEqual({ b: 34.28, c: 22.86 });
  expect(ceder(1500, sansA).lignes).toEqual(sansA.lignes);
  expect(changerUnite(1500, ceder(1500, sansA)).lignes).toEqual({ b: 514.29, c: 342.86 });
});

test('a unit that was chosen holds for the next plan, one that nobody chose does not', () => {
  const choisie = changerUnite(100, euros({ a: 100 }));
  expect(getUniteChoisie()).toBe('euros');
  expect(getUniteChoisie({ choisie, seul: euros({ b: 50 }) })).toBe('pourcentage');
  expect(getUniteChoisie({ choisie, retour: changerUnite(100, choisie) })).toBe('euros');
});
