/*
 * Pins down how offered plans and the saver's holdings become destinations, and how money is then
 * proposed over their funds. Small builders make the plans, holdings and funds; the tests feed
 * them through getOffres or getOffresEcheance, mostly into getDestinations, and some pass the
 * resulting funds on to proposerFonds. Expected keys join plan and fund, as in 3-B.
 */
import { expect, test } from 'vitest';
import { type Plan } from '@app/core/dispositifs';
import { type Instruction } from '@app/core/operation';
import { type DispositifOffert, getDestinations, getOffres, getOffresEcheance, proposerFonds } from './destinations';

const position = (idFonds: string, changes = {}) => ({
  idFonds,
  libelleFonds: `Fonds ${idFonds}`,
  mtBrut: 0,
  ...changes,
});
/**
 * A is riskier than B, so sorting by risk has to turn their order round, and C is locked in every
 * plan. The cast lets a test give these fields alone.
 */
const offert = (idDispositif: string, code: string, typeDeDispositif: string, modeDeGestion = 'Libre') =>
  ({
    idDispositif,
    codeDispositifMetier: code,
    libelleDispositifMetier: code,
    typeDeDispositif,
    modeDeGestion,
    dureeBlocage: 5,
    fondsAutorises: [position('A', { SRRI: 3 }), position('B', { SRRI: 2 }), position('C', { fondsVerrouille: true })],
  }) as unknown as DispositifOffert;
/**
 * The plan's total of 900 differs from its one position of 300 on purpose: an expected amount
 * shows which of the two was read.
 */
const tenu = (idDispositif: string, gestion = 'libre') =>
  ({
    idDispositif,
    gestion,
    mtBrut: 900,
    positionsSalarieFondsDto: [position('B', { mtBrut: 300, positionSalarieFondsEchDto: [] })],
  }) as unknown as Plan;

/**
 * Plans 1 and 2 share the code PER and have to merge. Plan 4 is piloted and held in no test here;
 * the expected lists leave it out.
 */
const plans = [
  offert('1', 'PER', 'PERCO'),
  offert('2', 'PER', 'PERCO', 'Piloté'),
  offert('3', 'PEE', 'PEE'),
  offert('4', 'X', 'PEE', 'Piloté'),
];

test('plans of one code are one, savings first, and a piloted one stands before the funds with its first', () => {
  const destinations = getDestinations(getOffres(plans), plans, [tenu('1'), tenu('2', 'pilote')]);
  expect(destinations.map(({ cle, blocage }) => [cle, blocage === 'retraite'])).toEqual([
    ['PEE', false],
    ['PER', true],
  ]);
  // The saver's own holdings count; a fund that is locked takes nothing.
  expect(destinations[1].fonds.map(({ idDispositif, idFonds, mtBrut }) => [idDispositif, idFonds, mtBrut])).toEqual([
    ['2', 'A', 900],
    // The least risky first.
    ['1', 'B', 300],
    ['1', 'A', undefined],
  ]);
  expect(destinations[1].pilotes.map(({ idDispositif }) => idDispositif)).toEqual(['2']);
});

test('two pockets of one plan that are both managed for the saver are told apart', () => {
  const poches = ['1', '2'].map((id) => offert(id, 'PER', 'PERCO', 'Piloté'));
  const tenues = ['1', '2'].map((id) => ({ ...tenu(id, 'pilote'), nomExact: `Poche ${id}` }));
  const [{ fonds }] = getDestinations(getOffres(poches), poches, tenues);
  expect(fonds.map(({ groupe }) => groupe)).toEqual(['Poche 2', 'Poche 1']);
});

test.each([
  ['on which its funds have their prices', '2026-12-31', '2026-12-31', '2031-12-31'],
  ['for how long, where these days come to several ends', '2026-12-31', '2027-01-04', 5],
  ['for how long, where one of them is not known', '2026-12-31', undefined, 5],
])('a plan tells the lock of new money from the day %s', (_, a, b, blocage) => {
  // C has a day of its own, but it is locked and must not count: in the first row A and B agree,
  // and 2026-12-31 plus the five years gives 2031-12-31. In the other rows the bare duration
  // stays.
  const jours = new Map(Object.entries({ A: { jour: a }, B: { jour: b }, C: { jour: '2027-02-01' } }));
  const [pee] = getDestinations(getOffres(plans), plans, [tenu('3')], undefined, jours);
  expect(pee.blocage).toBe(blocage);
});

test('what is held and takes no money keeps its share: nothing is proposed for it, nor for others in its place', () => {
  const pret = position('CCB1', { libelleFonds: 'Compte bloqué', mtBrut: 9000 });
  const ferme = position('C', { mtBrut: 500 });
  const avoirs = { ...tenu('3'), positionsSalarieFondsDto: [position('B', { mtBrut: 500 }), pret, ferme] } as Plan;
  const [{ fonds, fermes }] = getDestinations(getOffres(plans), plans, [avoirs]);
  expect(fermes.map(({ libelleFonds }) => libelleFonds)).toEqual(['Compte bloqué', 'Fonds C']);
  // The closed 9000 and 500 stay in the base: B holds 500 of 10000, so it gets 5% of 1000, and the
  // other 950 are proposed nowhere.
  expect(proposerFonds(1000, fonds, 'pourcentageDefautINT', { fermes }).lignes).toEqual({ '3-B': 50 });

  // A pocket that is closed as a whole, first among those of its plan. One of its funds takes money in the other.
  const fermee = { ...offert('5', 'PEE', 'PEE'), fondsAutorises: [] };
  const poches = [fermee, ...plans];
  const tenue = { ...tenu('5'), positionsSalarieFondsDto: [position('A', { mtBrut: 3000 }), ferme] } as Plan;
  const [pee, ...autres] = getDestinations(getOffres(poches), poches, [tenue, avoirs]);
  expect(pee.fermes).toEqual([pret, ferme, position('A', { mtBrut: 3000 }), ferme]);
  // All holdings make 13500. A's 3000 sit in the closed pocket but can go to the open one: 1000 ×
  // 3000 / 13500 = 222.22, and B's 500 give 37.04. Fonds C is closed in both pockets and yet named
  // once.
  expect(proposerFonds(1000, pee.fonds, 'pourcentageDefautINT', { fermes: pee.fermes })).toEqual({
    lignes: { '3-A': 222.22, '3-B': 37.04 },
    sans: ['Compte bloqué', 'Fonds C'].map((fonds) => ({ fonds, raison: 'ferme' })),
  });
  expect(autres.map(({ cle }) => cle)).toEqual(['PER']);
});

test('a maturity offers its own lines only, also into funds that nobody knows', () => {
  const ligne = (type: string, idFonds: string, indicateurArbitrage = 'Cible') =>
    ({ type, idFonds, indicateurArbitrage, idDispositif: '3', nomFonds: idFonds, fondsRisque: 4 }) as Instruction;
  // Only B and Z may remain: the first line is a source and the last is of another type. B takes
  // its name and risk from plan 3, while Z, absent there, falls back on the line's own.
  const lignes = [ligne('ARB', 'A', 'Source'), ligne('ARB', 'B'), ligne('ARB', 'Z'), ligne('REINV', 'A')];
  const [{ fonds }] = getOffresEcheance(lignes, 'ARB', plans);
  expect(fonds.map(({ libelleFonds, SRRI }) => [libelleFonds, SRRI])).toEqual([
    ['Fonds B', 2],
    ['Z', 4],
  ]);
});

// In the second row the fund with 100 would get about 7 of the 300, below its minimum of 50. It
// drops out and the split is made over the other 4000 alone, hence 75 and 225 again. Without
// holdings or a default, several funds get no proposal, but a single one takes everything.
test.each([
  ['as today', [{ mtBrut: 1000 }, { mtBrut: 3000 }], { 'P-0': 75, 'P-1': 225 }],
  [
    'as far as each fund can take it',
    [
      { mtBrut: 1000, min: 50 },
      { mtBrut: 3000, min: 50 },
      { mtBrut: 100, min: 50 },
    ],
    { 'P-0': 75, 'P-1': 225 },
  ],
  ['where a bonus goes without a choice', [{}, { pourcentageDefautINT: 100 }], { 'P-1': 300 }],
  ['the only fund', [{}], { 'P-0': 300 }],
  ['nothing', [{}, {}], {}],
])('money is proposed: %s', (_, fonds, expected) => {
  const offerts = fonds.map((fond, i) => ({ ...position(String(i)), ...fond, idDispositif: 'P' }));
  expect(proposerFonds(300, offerts, 'pourcentageDefautINT').lignes).toEqual(expected);
});
