import { expect, test } from 'vitest';
import { getEmpechement, type TypeOrdre } from './empechement';

const oppose = { oppositionIndividu: 'Saisie' };
const americain = { adressePrincipaleDto: { pays: 'ETATS-UNIS' } };
const bloque = { habilitationEntreprise: { flagBlocageDoddFrank: true } };
const ouvert = { habilitationEntreprise: {} };

test.each<[TypeOrdre, Parameters<typeof getEmpechement>[1], typeof bloque | typeof ouvert | undefined, string]>([
  ['versement', { oppositionIndividu: '' }, undefined, ''],
  ['versement', oppose, ouvert, 'opposition'],
  ['versement', { ...oppose, oppositionVVAutorise: true }, ouvert, ''],
  ['rachat', { ...oppose, oppositionVVAutorise: true }, ouvert, 'opposition'],
  ['conseil', { ...oppose, oppositionVVAutorise: true, oppositionArbitrageAutorise: true }, ouvert, 'opposition'],
  ['arbitrage', { ...oppose, ...americain, oppositionArbitrageAutorise: true }, bloque, 'us_person'],
  ['arbitrage', americain, ouvert, ''],
  ['arbitrage', americain, undefined, 'employeur_inconnu'],
  ['rachat', americain, bloque, ''],
])('%s of %j: "%s"', (operation, individu, employeur, motif) => {
  expect(getEmpechement(operation, individu, employeur)).toBe(motif);
});
