import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Plan } from '../dispositifs';
import { type Operation } from '../operation';
import { type RachatProgramme } from './rachat.model';
import { getArret } from './arret-programmes';

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29T12:00Z') }));
afterEach(() => void vi.useRealTimers());

/** 1000 € that are available, and 200 € that fall due later. */
const plan = (nom: string, dtEcheance = '2030-06-01') =>
  ({
    idDispositif: nom,
    idEntreprise: '1',
    libelleDispositifMetier: nom,
    positionsSalarieFondsDto: [
      {
        idFonds: 'A',
        mtBrut: 1200,
        nbParts: 12,
        positionSalarieFondsEchDto: [
          { mtBrut: 1000, nbParts: 10 },
          { dtEcheance, mtBrut: 200, nbParts: 2 },
        ],
      },
    ],
  }) as unknown as Plan;
const programme = (nom: string) =>
  ({
    idEnt: '1',
    montantRestant: 300,
    dateProchaineExecution: '2027-01-15T00:00:00.000+0100',
    instructionsProgramme: [{ libelleDispositifMetier: nom }],
  }) as RachatProgramme;
const vente = (montant: number, idDispositif = 'PEE', avoirs: 'DISPO' | 'INDISPO' = 'DISPO') => ({
  idDispositif,
  avoirs,
  montant,
});
const autre = {
  type: 'RACH_AE',
  statut: 'VALIDE',
  typeAvoirs: 'DISPO',
  instructions: [{ idDispositif: 'PEE', idFonds: 'A', nombreDeParts: 4 }],
} as Operation;

const PEE = [plan('PEE'), plan('PEI')];

test.each([
  ['all that is available', [vente(1000)], PEE, [], 'arret'],
  ['a part', [vente(999)], PEE, [], undefined],
  ['what another order leaves', [vente(600)], PEE, [autre], 'arret'],
  ['another plan', [vente(1000, 'PEI')], PEE, [], undefined],
  ['only what an event frees', [vente(200, 'PEE', 'INDISPO')], PEE, [autre], undefined],
  ['what more falls due before the next one', [vente(1000)], [plan('PEE', '2027-01-10')], [], undefined],
])('regular withdrawals, once somebody takes %s: %s', (_, lignes, plans, operations, arret) => {
  expect(
    getArret(lignes, [programme('PEE')], plans, operations)
      ?.split('.')
      .at(-1),
  ).toBe(arret);
});

test('some regular withdrawals stop, others go on', () => {
  expect(getArret([vente(1000)], [programme('PEE'), programme('PEI')], PEE, [])).toMatch(/arret_partie$/);
});
