import { expect, test } from 'vitest';
import { type Operation } from './operation.model';
import { getDisponibleDemande, getMontantEnCours } from './parts-demandees';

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
  [
    'savings that have fallen due, as their letter was answered',
    { type: 'ECHLEG', operationCollective: { idDispositif1: '1' }, montantBrutReinvesti: 60, montantBrutRegle: 40 },
    100,
  ],
  ['money of another plan', { type: 'RACH_AE', instructions: [{ ...vente('2026-12-23'), idDispositif: '2' }] }, 0],
  ['a payment', { type: 'SOUS', instructions: [vente('2026-12-23')] }, 0],
])('of the available money, %s', (_, ordre, expected) => {
  const operation = { type: 'RACH_AE', statut: 'FIN_SAISIE', ...ordre } as Operation;
  expect(getDisponibleDemande([operation], PLANS, new Date('2026-12-24'))).toBe(expected);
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
