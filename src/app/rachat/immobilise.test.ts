import { expect, test } from 'vitest';
import { type Operation } from '@app/core/operation/operation.model';
import { type CarteRachat } from './avoirs';
import { getImmobilise, getMontantNonEligible, getPochesFermees } from './immobilise';
import { getMontantEnCours } from '@app/core/operation/parts-demandees';
import { type DispositifRachat } from '@app/core/rachat/rachat.model';

const AUJOURDHUI = new Date('2026-12-23T00:00:00Z');
const jour = (text: string) => `${text}T00:00:00.000+0000`;

const echeance = (date: string, nbPartsBloqueRachat: number) => ({
  dtEcheance: jour(date),
  mtBrut: 0,
  nbParts: 1,
  nbPartsBloqueRachat,
});
const fonds = (libelleFonds: string, ...echeances: ReturnType<typeof echeance>[]) =>
  ({
    idFonds: 'A',
    libelleFonds,
    mtBrut: 1234.56,
    nbParts: 40,
    vl: 30.864,
    positionSalarieFondsEchDto: echeances,
  }) as never;
const plans = (mtBrut = 1000, positionsSalarieFondsDto: never[] = [fonds('Monétaire')]) => [
  { idDispositif: 'P', mtBrut, mtBrutDispo: mtBrut, positionsSalarieFondsDto },
];
const eligible = { idDispositif: 'P', mtBrutDispoTot: 1000, mtBrutIndispoTot: 0 } as DispositifRachat;
const plan = { idDispositif: 'P', nomExact: 'PEE' };

test.each([
  [1000.6, 0],
  [1001, 1],
  [900, 0],
])('%d € held against 1000 € that can be had: %d € can’t', (held, expected) => {
  for (const isDispo of [true, false]) {
    expect(getMontantNonEligible(plans(held), [eligible], isDispo)).toBe(expected);
    // All of a plan from which nothing can be had.
    expect(getMontantNonEligible(plans(held), [], isDispo)).toBe(held);
  }
});

const operation = (...instructions: object[]) => [{ instructions }] as Operation[];
const instruction = (changes: object) => ({
  idDispositif: 'P',
  idFonds: 'A',
  nombreDeParts: 10,
  type: 'RACH_TIT',
  ...changes,
});

test('pending parts are worth what the held ones are, and a switch counts once', () => {
  const one = operation(instruction({}));
  expect(getMontantEnCours(one, plans())).toBe(308.64);
  expect(getMontantEnCours([...one, ...one], plans())).toBe(617.28);
  const sides = [{ indicateurArbitrage: 'Source' }, { indicateurArbitrage: 'Cible', idFonds: 'Z' }].map(instruction);
  expect(getMontantEnCours(operation(...sides), plans())).toBe(308.64);
  expect(getMontantEnCours(operation(instruction({ idDispositif: 'gone', derniereVl: 2 })), plans())).toBe(20);
});

test('blocked parts come by day; what is not due yet stays out of what is available', () => {
  const held = plans(1000, [
    fonds('Un', echeance('2028-06-01', 3), echeance('2026-12-23', 2), echeance('2026-01-01', 0)),
    fonds('Deux', echeance('2026-12-23', 4), echeance('2026-12-24', 5)),
  ]);
  const parts = (isDispo: boolean) =>
    getImmobilise(plan, held, [], isDispo, AUJOURDHUI).echeances.map(({ libelleFonds, nbParts, montant }) => [
      libelleFonds,
      nbParts,
      montant,
    ]);
  expect(parts(true)).toEqual([
    ['Un', 2, 61.73],
    ['Deux', 4, 123.46],
  ]);
  expect(parts(false)).toEqual([
    ['Un', 2, 61.73],
    ['Deux', 4, 123.46],
    ['Deux', 5, 154.32],
    ['Un', 3, 92.59],
  ]);
});

test.each([
  [
    'was answered, and can be answered anew',
    {},
    [{ montant: 600, reponse: { isModifiable: true, limite: '2100-01-01' } }],
  ],
  ['nobody answered', { canalValidation: 'DEFAUT' }, [{ montant: 600, reponse: undefined }]],
  ['waits for an answer', { statut: 'EN_COURS' }, []],
  ['is about another plan', { operationCollective: { idDispositif1: 'autre' } }, []],
])('a letter about savings that have fallen due holds them: it %s', (_, changes, attendu) => {
  const courrier = {
    type: 'ECHLEG',
    casDeGestion: 'ECHLEG',
    statut: 'FIN_SAISIE',
    operationCollective: { idDispositif1: 'P', libelleFonds1: 'Monétaire', dateLimiteSaisieInternet: '2100-01-01' },
    specifiqueEcheanceLegale: { nbPartsSource: 20, montantSource: 600 },
    montantBrutRegle: 600,
    instructions: [instruction({ statut: 'FIN_SAISIE' })],
    ...changes,
  } as unknown as Operation;
  const tenus = plans(1200, [{ ...(fonds('Monétaire') as object), mtBrut: 1200, mtBrutDispo: 1200 } as never]);
  for (const isDispo of [true, false]) {
    expect(getImmobilise(plan, tenus, [courrier], isDispo, AUJOURDHUI).enCours).toMatchObject(attendu);
  }
});

test('a pocket that the event does not free stays blocked whole, but for what a pending operation holds', () => {
  const poche = (idDispositif: string, codeDispositifMetier = 'PER') => {
    const [plan] = plans(600, [fonds('Un', echeance('2100-01-01', 0))]);
    return { ...plan, idDispositif, codeDispositifMetier };
  };
  const tenues = [poche('P'), poche('CO'), poche('ailleurs', 'PEE')];
  const carte = { code: 'PER', plans: [eligible] } as CarteRachat;
  const expliquer = (operations: Operation[]) =>
    getPochesFermees(carte, tenues, operations).map(({ idDispositif, ...plan }) => {
      const poche = { idDispositif, nomExact: '' };
      const { echeances, enCours } = getImmobilise(poche, [{ idDispositif, ...plan }], operations, false, AUJOURDHUI);
      return [idDispositif, echeances.length, enCours.length];
    });
  expect(expliquer([])).toEqual([['CO', 1, 0]]);
  expect(expliquer(operation(instruction({ idDispositif: 'CO' })))).toEqual([['CO', 0, 1]]);
});

test.each([
  ['2026-12-23', true],
  ['2026-12-24', false],
])('a pending switch of money due on %s holds available savings: %s', (date, expected) => {
  const operations = operation(
    instruction({ type: 'ARB', indicateurArbitrage: 'Source', dateEcheance: jour(date) }),
    instruction({ type: 'ARB', indicateurArbitrage: 'Cible' }),
  );
  const enCours = (isDispo: boolean) => getImmobilise(plan, plans(), operations, isDispo, AUJOURDHUI).enCours.length;
  expect([enCours(true), enCours(false)]).toEqual([Number(expected), 1]);
});
