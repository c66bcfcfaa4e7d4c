import { expect, test } from 'vitest';
import { getInstructionsArbitrage, type FondsSource, type LigneCible } from './ordre';

const fonds = (idFonds: string, precisionParts: number | undefined, ...echeances: [number, number][]): FondsSource => ({
  idFonds,
  precisionParts,
  echeances: echeances.map(([nbPartsArbitrable, mntArbitrable], i) => ({
    dateEcheance: `D${i + 1}`,
    nbPartsArbitrable,
    mntArbitrable,
  })),
});
const vers = (...montants: number[]): LigneCible[] =>
  montants.map((montant, i) => ({ idDispositif: 'P', idFonds: `T${i + 1}`, montant }));
const avecEcheances = { avecEcheances: true };
const partsOf = (sources: FondsSource[], cibles: LigneCible[], options = avecEcheances) =>
  getInstructionsArbitrage('S', sources, cibles, options).flatMap(({ fonds: lignes }) => lignes);

test('two due dates, two funds', () => {
  expect(partsOf([fonds('F', 2, [0.75, 75], [6, 600])], vers(90, 360))).toEqual([
    {
      idSource: 'F',
      idCible: 'T1',
      nbParts: 0.9,
      echeances: [
        { dateEcheance: 'D1', nbParts: 0.1 },
        { dateEcheance: 'D2', nbParts: 0.8 },
      ],
    },
    {
      idSource: 'F',
      idCible: 'T2',
      nbParts: 3.6,
      echeances: [
        { dateEcheance: 'D1', nbParts: 0.4 },
        { dateEcheance: 'D2', nbParts: 3.2 },
      ],
    },
  ]);
});

test.each([
  { held: fonds('F', undefined, [10, 1000]), montants: [123, 327], parts: [1.23, 3.27] },
  { held: fonds('F', 0, [10, 1000]), montants: [450], parts: [4.5] },
  { held: fonds('F', 4, [10.1234, 1000]), montants: [1000 / 4, 1000 / 4, 1000 / 2], parts: [2.5309, 2.5308, 5.0617] },
  { held: fonds('F', 2, [1, 100_000]), montants: [0.01, 99_999.99], parts: [0.01, 0.99] },
  // More decimals than the fund has: all of it, or never above.
  { held: fonds('F', 4, [12.345678, 1234.57]), montants: [1234.57], parts: [12.345678] },
  { held: fonds('F', 4, [12.345678, 1234.57]), montants: [234.57, 1000], parts: [2.3457, 9.999978] },
  { held: fonds('F', 4, [12.345678, 1234.57]), montants: [1234.56], parts: [12.3455] },
])('$montants € of $held.echeances', ({ held, montants, parts }) => {
  expect(partsOf([held], vers(...montants), { avecEcheances: false })).toEqual(
    parts.map((nbParts, i) => ({ idSource: 'F', idCible: `T${i + 1}`, nbParts, echeances: [] })),
  );
});

test('a piloted plan sells of its finer funds what is less than a part of the others', () => {
  const sources = [fonds('A', 2, [1, 100]), fonds('B', 4, [1000, 900])];
  expect(
    partsOf(sources, vers(5), { avecEcheances: false }).map(({ idSource, nbParts }) => [idSource, nbParts]),
  ).toEqual([['B', 5.5556]]);
});

test('the dear parts of a piloted plan go where most of it goes', () => {
  const sources = [fonds('A', 3, [6, 600]), fonds('B', 3, [0.003, 4.63])];
  const parts = partsOf(sources, vers(1.55, 1.55, 601.53), { avecEcheances: false });
  expect(parts.filter(({ idSource }) => idSource === 'B')).toMatchObject([{ idCible: 'T3', nbParts: 0.003 }]);
});

test('a piloted plan gives from all its funds, once, also over two plans', () => {
  const sources = [fonds('A', 4, [6, 600]), fonds('B', 4, [8, 400])];
  const cibles = [
    { idDispositif: 'P', idFonds: 'T1', montant: 250 },
    { idDispositif: 'Q', idFonds: 'T2', montant: 250 },
  ];
  const ordre = getInstructionsArbitrage('S', sources, cibles, { ...avecEcheances, pilote: true });
  expect(ordre.map(({ idCible, fonds: lignes }) => [idCible, lignes.map(({ nbParts }) => nbParts)])).toEqual([
    ['P', [1.5, 2]],
    ['Q', [1.5, 2]],
  ]);
});

/** A generator that gives the same numbers at every run. */
function suite(graine: number) {
  let etat = graine;
  return (max: number) => {
    etat = (etat * 48_271) % 2_147_483_647;
    return etat % max;
  };
}

test('whatever is held and wherever it goes, nothing is lost and nothing is taken that is not there', () => {
  for (let graine = 1; graine <= 2000; graine++) {
    const hasard = suite(graine * 7919);
    const precision = 1 + hasard(6);
    const unite = 10 ** precision;
    const vl = 1 + hasard(50_000) / 100;
    const sources = Array.from({ length: 1 + hasard(3) }, (_, i) =>
      fonds(
        `F${i}`,
        precision,
        ...Array.from({ length: 1 + hasard(4) }, (): [number, number] => {
          const parts = (1 + hasard(500 * unite)) / unite;
          return [parts, Math.round(parts * vl * 100) / 100];
        }),
      ),
    );
    const disponible = Math.round(
      100 *
        sources.flatMap(({ echeances }) => echeances).reduce((somme, { mntArbitrable }) => somme + mntArbitrable, 0),
    );
    const isTotal = hasard(3) === 0;
    let reste = isTotal ? disponible : 1 + hasard(disponible);
    const cibles: LigneCible[] = [];
    for (let i = hasard(5); i >= 0 && reste > 0; i--) {
      const montant = i ? Math.min(reste, 1 + hasard(reste)) : reste;
      cibles.push({ idDispositif: `P${i % 3}`, idFonds: `T${i}`, montant: montant / 100 });
      reste -= montant;
    }
    const lignes = partsOf(sources, cibles);
    const unites = (parts: number) => Math.round(parts * unite);
    for (const source of sources) {
      const prises = lignes.filter(({ idSource }) => idSource === source.idFonds);
      for (const { nbParts, echeances } of prises) {
        expect(echeances.reduce((somme, echeance) => somme + unites(echeance.nbParts), 0)).toBe(unites(nbParts));
        expect(echeances.every((echeance) => echeance.nbParts >= 0)).toBe(true);
      }
      for (const { dateEcheance, nbPartsArbitrable } of source.echeances) {
        const pris = prises
          .flatMap(({ echeances }) => echeances)
          .filter((echeance) => echeance.dateEcheance === dateEcheance)
          .reduce((somme, { nbParts }) => somme + unites(nbParts), 0);
        if (isTotal) expect(pris).toBe(unites(nbPartsArbitrable));
        else expect(pris).toBeLessThanOrEqual(unites(nbPartsArbitrable));
      }
    }
  }
});
