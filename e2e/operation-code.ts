import type { OperationCode } from '../src/app/core/individu/coordonnees.service.ts';

const CODES: [RegExp, OperationCode][] = [
  [/versement/, 'VERSEMENT'],
  [/rachat/, 'REMBOURSEMENT'],
  [/arbitrage/, 'ARBITRAGE'],
  [/divep/, 'DIVEP'],
  [/./, 'BULLETIN_OPTION'],
];

/** What the proof of an order is asked for, by the address of its page or of its call. */
export const getOperationCode = (adresse: string) => CODES.find(([mot]) => mot.test(adresse))![1];
