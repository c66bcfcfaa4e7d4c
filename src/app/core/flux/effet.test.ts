import { expect, test } from 'vitest';
import { type JourPrix } from '../fonds/fonds.model';
import { dater, type EffetOrdre, getFinAnnulation, getPartDisponible, getRisque, isGarantiePerdue } from './effet';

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

const garanti = (montant: number) => ({ montant, vlGarantie: 1 });
test.each([
  ['left', [garanti(100)], [{ montant: 40 }], true],
  ['left with a part of it', [garanti(100)], [{ montant: 20 }, garanti(20)], true],
  ['kept in another fund', [garanti(100)], [garanti(40)], false],
  ['kept by the same share of all', [garanti(30), { montant: 70 }], [{ montant: 23.34 }, garanti(10)], false],
  ['won', [{ montant: 100 }], [garanti(100)], false],
  ['not left while nothing is chosen', [garanti(100)], [], false],
])('a guarantee is %s', (_, avant, apres, isPerdue) => expect(isGarantiePerdue(avant, apres)).toBe(isPerdue));

test('funds share the day of their price, or each has its own; one without a price each day says when it is over', () => {
  const effet: EffetOrdre = {
    depart: { type: 'vente', montant: 10, libelle: 'A' },
    arrivees: [{ type: 'place', montant: 10, libelle: 'PEE', fonds: ['1', '2'].map(toFonds) }],
  };
  const lire = (...achats: JourPrix[]) => {
    const jours = new Map(achats.map((jour, i) => [String(i + 1), jour]));
    const { dates, depart, arrivees } = dater(effet, { ventes: new Map([['9', { jour: 'V' }]]), achats: jours });
    expect([dates?.vente, depart?.jour]).toEqual(['V', 'V']);
    return [dates?.achat, ...arrivees![0].fonds!.map(({ jour, denouement }) => [jour, denouement].join(''))];
  };
  expect(lire({ jour: 'A' }, { jour: 'A' })).toEqual(['A', 'A', 'A']);
  expect(lire({ jour: 'A' }, { jour: 'B' })).toEqual([undefined, 'A', 'B']);
  expect(lire({ jour: 'A' }, { jour: 'A', denouement: 'D' })).toEqual(['A', 'A', 'AD']);
});

const vendre = (...jours: (string | undefined)[]): EffetOrdre => ({
  annulable: 'avant_vente',
  depart: {
    type: 'vente',
    montant: 10,
    libelle: 'A',
    ventes: jours.map((jour) => ({ libelle: '', montant: 5, jour })),
  },
});
test.each<[string, EffetOrdre, string | undefined]>([
  ['the eve of the price', { annulable: 'avant_achat', dates: { achat: '2999-01-04' } }, '2999-01-03'],
  ['that of the first one', vendre('2999-01-08', '2999-01-04'), '2999-01-03'],
  ['no day where one of them is not known', vendre('2999-01-08', undefined), 'avant_vente'],
  ['no day before there is a price', { annulable: 'avant_achat' }, 'avant_achat'],
  ['nothing once it has passed', { annulable: 'avant_vente', dates: { vente: '2026-01-05' } }, undefined],
  ['the deadline of a letter', { annulable: '2026-01-05', dates: { achat: '2999-01-04' } }, '2026-01-05'],
])('the last day to take an order back: %s', (_, effet, fin) => expect(getFinAnnulation(effet)).toBe(fin));

const toFonds = (idFonds: string) => ({ idFonds, libelleFonds: idFonds, montant: 5 });
