import { type Plan } from '@app/core/dispositifs';
import { type Operation } from '@app/core/operation';
import { expect, test } from 'vitest';
import { getEnMouvement } from './en-mouvement';

const JOUR = '2027-01-06';
const versement = {
  type: 'SOUS',
  statut: 'VALIDE',
  datePrevComptaFCP: JOUR,
  instructions: [
    { idDispositif: 'PEE', montantNet: 100 },
    { idDispositif: 'PEE', montantNet: 30, dateVlReel: '2026-12-30' },
    { idDispositif: 'PER', montantNet: 20 },
  ],
} as Operation;

test.each([
  ['a payment that is being placed', {}, [[100, JOUR]]],
  ['a cheque that has not come', { datePrevComptaFCP: undefined }, []],
  ['one that is placed', { statut: 'CPTA' as const }, []],
  ['a bonus that waits for an answer', { casDeGestion: 'INT' as const, statut: 'EN_COURS' as const }, []],
  ['a bonus that will be placed', { casDeGestion: 'INT' as const }, [[100, JOUR]]],
])('an event that can be used once names new money that it would free: %s', (_, changes, attendu) => {
  const plans = [{ idDispositif: 'PEE' }] as Plan[];
  const operations = [{ ...versement, ...changes }];
  const lire = (evenement?: { plans: Plan[] }) =>
    getEnMouvement(operations, plans, new Date('2026-12-30'), undefined, evenement);
  expect(lire({ plans }).map(({ montant, jour }) => [montant, jour])).toEqual(attendu);
  // Nothing is promised to who waits, and what is available anyway has nothing to do with it.
  expect([lire({ plans }).some(({ suite }) => suite), lire()]).toEqual([false, []]);
});
