import { expect, test, vi } from 'vitest';
import { type Plan } from '../dispositifs';
import { type Operation } from './operation.model';
import { getDisponibleDemande, getMontantEnCours, getVendu } from './parts-demandees';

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
  ['at the price of today, until they are sold', 60, '2026-12-23', 180],
  // Their price is that of Monday, known on Tuesday.
  ['none of them after the day on which they are, whatever else is held', 60, '2026-12-18', 0],
  ['none of them once they are sold, though some are kept', 20, '2026-12-23', 0],
  ['nor once all are gone', 0, '2026-12-23', 0],
])(
  'savings that have fallen due, of which the answer to their letter takes a part: %s',
  (_, nbParts, limite, expected) => {
    const position = {
      idFonds: 'A',
      libelleFonds: 'Monétaire',
      mtBrut: nbParts * 6,
      mtBrutDispo: nbParts * 6,
      nbParts,
    };
    const plans = [{ idDispositif: '1', positionsSalarieFondsDto: [{ ...position, positionSalarieFondsEchDto: [] }] }];
    const operation = {
      type: 'ECHLEG',
      casDeGestion: 'ECHLEG',
      statut: 'VALIDE',
      operationCollective: { idDispositif1: '1', libelleFonds1: 'Monétaire', dateLimiteSaisieInternet: limite },
      specifiqueEcheanceLegale: { nbPartsSource: 50, montantSource: 250 },
      montantBrutReinvesti: 100,
      montantBrutRegle: 50,
    } as Operation;
    expect(getDisponibleDemande([operation], plans as unknown as Plan[], new Date('2026-12-24'))).toBe(expected);
    expect(getDisponibleDemande([operation], PLANS, new Date('2026-12-24'))).toBe(0);
  },
);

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

test('money between a sale and a purchase is in no plan: all of it, or what a plan will get', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29T12:00Z') });
  const ligne = (indicateurArbitrage: 'Source' | 'Cible', idDispositif: string, montantNet: number, changes = {}) => ({
    indicateurArbitrage,
    idDispositif,
    montantNet,
    dateVlExecution: '2026-12-31T00:00:00.000+0100',
    ...changes,
  });
  const vendue = { dateVlReel: '2026-12-28' };
  const ordre = (...instructions: object[]) => ({ type: 'ARB', statut: 'VALIDE', instructions }) as Operation;
  const entier = ordre(ligne('Source', '1', 100, vendue), ligne('Cible', '1', 25), ligne('Cible', '2', 75));
  const tard = { dateVlExecution: '2027-01-04T00:00:00.000+0100' };
  const autre = ordre(ligne('Source', '1', 40, vendue), ligne('Cible', '2', 30, vendue), ligne('Cible', '2', 10, tard));
  const aVendre = ordre(ligne('Source', '1', 500), ligne('Cible', '2', 500));
  const lire = (ordres: Operation[], ...plans: string[]) => {
    const vendu = getVendu(ordres, plans.length ? plans.map((idDispositif) => ({ idDispositif })) : undefined);
    return vendu && [vendu.montant, vendu.jour?.slice(0, 10), vendu.isEnPlusieurs];
  };
  expect(lire([entier, aVendre])).toEqual([100, '2026-12-31', false]);
  expect(lire([entier, aVendre], '2')).toEqual([75, '2026-12-31', false]);
  expect(lire([entier, autre])).toEqual([110, '2027-01-04', true]);
  expect(lire([aVendre])).toBeUndefined();
  expect(lire([{ ...entier, statut: 'CPTA' }])).toBeUndefined();
  vi.useRealTimers();
});
