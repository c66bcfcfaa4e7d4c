import { expect, test } from 'vitest';
import { type Plan } from '../dispositifs';
import { getSomme } from '../utils/money';
import { type Frais, type Operation } from './operation.model';
import {
  getBloqueDemande,
  getDisponibleDemande,
  getDisponibleEnVente,
  getEnRoute,
  getFondsRepris,
  getLettresVers,
  getMontantEnCours,
  getVersPlans,
} from './parts-demandees';

const vente = (dateEcheance: string, indicateurArbitrage?: 'Source' | 'Cible') => ({
  idDispositif: '1',
  idFonds: 'A',
  nombreDeParts: 10,
  derniereVl: 20,
  dateEcheance,
  indicateurArbitrage,
});

const PLANS = [{ idDispositif: '1', positionsSalarieFondsDto: [] }];

test.each([
  ['a withdrawal', { type: 'RACH_AE', instructions: [vente('2026-12-23')] }, 200],
  ['money that falls due today', { type: 'RACH_AE', instructions: [vente('2026-12-24')] }, 200],
  ['money that is still locked', { type: 'RACH_AE', instructions: [vente('2028-06-01')] }, 0],
  [
    'a switch, where it leaves',
    { type: 'ARB', instructions: [vente('2026-12-23', 'Source'), vente('', 'Cible')] },
    200,
  ],
  [
    'a switch, with the share that once came from the employer',
    { type: 'ARB', instructions: [{ ...vente('2026-12-23', 'Source'), nombreDePartsAbdt: 5 }] },
    300,
  ],
  ['a withdrawal that does not tell its due dates', { typeAvoirs: 'DISPO', instructions: [vente('')] }, 200],
  ['an early release that does not', { typeAvoirs: 'INDISPO', instructions: [vente('')] }, 0],
  ['what is sold already', { type: 'RACH_AE', statut: 'CPTA', instructions: [vente('2026-12-23')] }, 0],
  ['money of another plan', { type: 'RACH_AE', instructions: [{ ...vente('2026-12-23'), idDispositif: '2' }] }, 0],
  ['a payment', { type: 'SOUS', instructions: [vente('2026-12-23')] }, 0],
])('of the available money, %s', (_, ordre, expected) => {
  const operation = { type: 'RACH_AE', statut: 'FIN_SAISIE', ...ordre } as Operation;
  expect(getDisponibleDemande([operation], PLANS, new Date('2026-12-24'))).toBe(expected);
});

test.each([
  ['RACH_AE', '2028-06-01', [200, 0]],
  ['RACH_AE', '2100-01-01', [0, 200]],
  ['ARB', '2028-06-01', [0, 0]],
])('of locked money, %s takes what is free on %s', (type, echeance, expected) => {
  const operation = { type, statut: 'FIN_SAISIE', instructions: [vente(echeance, 'Source')] } as Operation;
  const lignes = [{ quand: 'date', jour: '2028-06-01' }, { quand: 'retraite' }] as const;
  expect(lignes.map((ligne) => getBloqueDemande([operation], PLANS, ligne))).toEqual(expected);
});

// 50 parts fall due on a Friday; 30 of them are asked for.
const echue = (operation: Partial<Operation> = {}) =>
  ({
    type: 'ECHLEG',
    casDeGestion: 'ECHLEG',
    statut: 'VALIDE',
    operationCollective: { idDispositif1: '1', libelleFonds1: 'Monétaire', dateLimiteSaisieInternet: '2026-12-18' },
    specifiqueEcheanceLegale: { nbPartsSource: 50, montantSource: 250 },
    montantBrutReinvesti: 100,
    montantBrutRegle: 50,
    instructions: [
      { type: 'REINV', indicateurArbitrage: 'Cible', idDispositif: '1', montantNet: 60 },
      { type: 'ARB', indicateurArbitrage: 'Cible', idDispositif: '1', typeDispositif: 'PEE', montantNet: 40 },
      { type: 'RACH_TIT', idDispositif: '1', montantNet: 50 },
    ],
    ...operation,
  }) as Operation;
const tenir = (nbParts: number, periodiciteVlFonds?: string) =>
  [
    {
      idDispositif: '1',
      positionsSalarieFondsDto: [
        {
          idFonds: 'A',
          libelleFonds: 'Monétaire',
          mtBrut: nbParts * 6,
          mtBrutDispo: nbParts * 6,
          nbParts,
          periodiciteVlFonds,
          positionSalarieFondsEchDto: [],
        },
      ],
    },
  ] as unknown as Plan[];

// The order runs from Monday on, its price is that of Tuesday, known on Wednesday; a slow fund has one on Friday, a holiday.
test.each([
  ['at the price of today, until they are sold', 60, '2026-12-22', undefined, 180, 0],
  ['whole, also where another order has taken the rest', 30, '2026-12-22', undefined, 180, 0],
  ['no more once they are sold: what is placed is on its way', 30, '2026-12-23', undefined, 0, 100],
  ['longer in a fund without a price each day', 60, '2026-12-28', 'hebdomadaire', 180, 0],
  ['until that price is known', 60, '2026-12-29', 'hebdomadaire', 0, 100],
])(
  'savings that have fallen due, of which the answer to their letter takes a part: %s',
  (_, nbParts, jour, periodicite, demande, enRoute) => {
    const plans = tenir(nbParts, periodicite);
    const lu = getEnRoute([echue()], plans, new Date(jour));
    expect([getDisponibleDemande([echue()], plans, new Date(jour)), getSomme(lu.map((un) => un.montant))]).toEqual([
      demande,
      enRoute,
    ]);
    // What is locked again is not available any more.
    expect(getSomme(lu.map((un) => un.disponible))).toBe(enRoute && 40);
    expect(getDisponibleDemande([echue()], PLANS, new Date(jour))).toBe(0);
  },
);

test('of savings that have fallen due, whole parts are sold', () => {
  const plans = tenir(60);
  plans[0].positionsSalarieFondsDto[0].precisionParts = 1;
  // 30.24 parts.
  const demande = getDisponibleDemande([echue({ montantBrutRegle: 51.2 })], plans, new Date('2026-12-18'));
  expect(demande).toBe(181.2);
});

test('a letter that waits for another answer asks for nothing', () => {
  const demander = (statut: Operation['statut']) =>
    getDisponibleDemande([echue({ statut })], tenir(60), new Date('2026-12-18'));
  expect([demander('FIN_SAISIE'), demander('EN_COURS')]).toEqual([180, 0]);
});

test('a switch that has sold, and has not bought yet, takes nothing more from its plan', () => {
  const vendue = { ...vente('2026-12-23', 'Source'), dateVlReel: '2026-12-28' };
  const arbitrage = {
    type: 'ARB',
    statut: 'VALIDE',
    instructions: [vendue, vente('2026-12-23', 'Source')],
  } as Operation;
  expect(getMontantEnCours([arbitrage], [])).toBe(200);
  expect(getDisponibleDemande([arbitrage], PLANS, new Date('2026-12-29'))).toBe(200);
});

test.each([
  ['all of it', [{ idDispositif: '1', typeDispositif: 'PEE', montantNet: 200 }], 200],
  [
    'not what will be locked until retirement',
    [
      { idDispositif: '1', typeDispositif: 'PEE', montantNet: 50 },
      { idDispositif: '2', typeDispositif: 'PERCO', montantNet: 150 },
    ],
    50,
  ],
])('of available money, a switch brings back %s', (_, cibles, expected) => {
  const ventes = [vente('2026-12-23', 'Source'), vente('2029-06-01', 'Source')];
  const achats = cibles.map((cible) => ({ indicateurArbitrage: 'Cible', ...cible }));
  const operation = { type: 'ARB', statut: 'VALIDE', instructions: [...ventes, ...achats] } as Operation;
  expect(getDisponibleEnVente(operation, PLANS, new Date('2026-12-24'))).toBe(expected);
  const retraite = { flagRetraiteJustifiee: true };
  expect(getDisponibleEnVente(operation, PLANS, new Date('2026-12-24'), retraite)).toBe(200);
});

test('money between a sale and a purchase is in no plan: each plan gets its part, available as it was', () => {
  const ligne = (indicateurArbitrage: 'Source' | 'Cible', idDispositif: string, montantNet: number, changes = {}) => ({
    indicateurArbitrage,
    idDispositif,
    montantNet,
    typeDispositif: idDispositif === '3' ? 'PERCO' : 'PEE',
    ...changes,
  });
  const vendue = { dateVlReel: '2026-12-28', dateEcheance: '2026-12-23' };
  const bloquee = { ...vendue, dateEcheance: '2029-06-01' };
  const ordre = (...instructions: object[]) => ({ type: 'ARB', statut: 'VALIDE', instructions }) as Operation;
  const entier = ordre(
    ligne('Source', '1', 60, vendue),
    ligne('Source', '1', 40, bloquee),
    ligne('Cible', '1', 25),
    ligne('Cible', '2', 50),
    ligne('Cible', '3', 25),
  );
  const commence = ordre(ligne('Source', '1', 40, vendue), ligne('Cible', '2', 30, vendue), ligne('Cible', '2', 10));
  const aVendre = ordre(ligne('Source', '1', 500), ligne('Cible', '2', 500));
  const lire = (ordres: Operation[], idDispositif: string, flagRetraiteJustifiee = false) =>
    getVersPlans(getEnRoute(ordres, [], new Date('2026-12-29'), { flagRetraiteJustifiee }), [{ idDispositif }]).map(
      (un) => [un.montant, un.disponible],
    );
  expect(lire([entier, aVendre], '1')).toEqual([[25, 15]]);
  expect(lire([entier, commence], '2')).toEqual([
    [50, 30],
    [10, 10],
  ]);
  // The share that once came from the employer moves too; a fee is not placed.
  const conseil = ordre(
    ligne('Source', '1', 90, { ...vendue, montantAbondementNet: 20 }),
    ligne('Cible', '1', 80, { montantAbondementNet: 20 }),
  );
  const frais: Frais[] = [{ nomProduit: 'FRAIS_ARB', type: 'FRAIS', montantTTC: 10 }];
  expect(lire([{ ...conseil, frais }], '1')).toEqual([[100, 100]]);
  // Until retirement, which frees also what was locked.
  expect([lire([entier], '3'), lire([entier], '3', true)]).toEqual([[[25, 0]], [[25, 25]]]);
  expect(lire([{ ...entier, statut: 'CPTA' }], '1')).toEqual([]);
});

test.each([
  ['leaves as much as it pays', 60, undefined, 'REMB', false],
  ['leaves less', 100, undefined, 'REMB', true],
  ['leaves less, though nothing was to be paid', 100, undefined, 'MAINT_DISPO', false],
  ['takes what is still locked', 100, '2028-06-01', 'REMB', false],
] as const)('a letter waits for an answer, and an order %s', (_, montant, echeance, sansReponse, isRepris) => {
  const vente = { idDispositif: '1', idFonds: 'A', montant, echeance };
  const { operationCollective: collective } = echue();
  const operationCollective = { ...collective!, optionDefautEcheanceLegale: sansReponse };
  const lettre = echue({ statut: 'EN_COURS', operationCollective });
  const repris = getFondsRepris([vente], [lettre, lettre], tenir(60), new Date('2026-12-18'));
  expect(repris).toEqual(isRepris ? ['Monétaire'] : []);
});

test('an answered letter buys a fund that is left, or a piloted plan, unless it has done so or pays the money out', () => {
  const lettre = (idOpeInd: string, type: string, reste: object, dateVlReel?: string) => {
    const instructions = [{ type, statut: 'FIN_SAISIE', idDispositif: '1', idFonds: 'A', dateVlReel }];
    return { idOpeInd, statut: 'FIN_SAISIE', instructions, ...reste } as Operation;
  };
  const [echue, prime] = [{ type: 'ECHLEG' }, { type: 'SOUS', casDeGestion: 'INT' }];
  const lettres = [
    lettre('gardée', 'REINV', echue),
    lettre('payée', 'RACH_TIT', echue),
    lettre('placée', 'SOUS', prime),
    lettre('achetée', 'SOUS', prime, '2026-12-22'),
    lettre('sans réponse', 'SOUS', { ...prime, statut: 'EN_COURS' }),
  ];
  const lire = (idFonds?: string) => getLettresVers({ idDispositif: '1', idFonds }, lettres).map((un) => un.idOpeInd);
  expect([lire('A'), lire(), lire('B')]).toEqual([['gardée', 'placée'], ['gardée', 'placée'], []]);
});
