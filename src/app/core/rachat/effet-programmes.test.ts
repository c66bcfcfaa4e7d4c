import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Plan } from '../dispositifs';
import { type Operation } from '../operation';
import { getEffetProgrammes, type OrdrePrevu } from './effet-programmes';
import { type RachatProgramme } from './rachat.model';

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
    frequence: 'Mensuelle',
    montant: 300,
    montantRestant: 900,
    nombreOccurrencesDemande: 3,
    dateProchaineExecution: '2027-01-15',
    instructionsProgramme: [{ libelleDispositifMetier: nom }],
  }) as RachatProgramme;
const vente = (nombreDeParts: number, idDispositif = 'PEE') => ({ idDispositif, idFonds: 'A', nombreDeParts });
const retrait = (nombreDeParts: number, changes = {}): OrdrePrevu => ({
  type: 'RACH_AE',
  typeAvoirs: 'DISPO',
  instructions: [{ ...vente(nombreDeParts), ...changes }],
});
const arbitrage = (
  nombreDeParts: number,
  datePrevComptaFCP?: string,
  vers: Record<string, number> = { PEE: 1 },
): OrdrePrevu => ({
  type: 'ARB',
  datePrevComptaFCP,
  instructions: [
    { ...vente(nombreDeParts), indicateurArbitrage: 'Source', dateEcheance: '2026-01-01' },
    ...Object.entries(vers).map(([idDispositif, montantNet]) => ({
      indicateurArbitrage: 'Cible' as const,
      idDispositif,
      montantNet,
    })),
  ],
});
/** What becomes of 1000 € that have fallen due. */
const echeance = (montantNet: number, type: 'REINV' | 'ARB' | 'RACH_TIT', idDispositif = 'PEE'): OrdrePrevu => ({
  type: 'ECHLEG',
  statut: 'FIN_SAISIE',
  datePrevComptaFCP: '2027-01-15',
  operationCollective: { idDispositif1: 'PEE' } as Operation['operationCollective'],
  specifiqueEcheanceLegale: { montantSource: 1000, nbPartsSource: 10 } as Operation['specifiqueEcheanceLegale'],
  montantBrutArbitre: montantNet,
  instructions: [
    { type, idDispositif, montantNet, ...(type !== 'RACH_TIT' && { indicateurArbitrage: 'Cible' }) },
    { type: 'ARB', idDispositif: 'PEE', indicateurArbitrage: 'Cible', statut: 'ANNULE' },
  ],
});
const autre = { ...retrait(4), statut: 'VALIDE' } as Operation;

const [PEE, TOT] = ['2030-06-01', '2027-01-10'].map((echeance) => [plan('PEE', echeance), plan('PEI')]);
const format = { transform: (valeur: unknown) => (valeur ? String(valeur).slice(0, 10) : null) };

/** The name of each sentence, with its day, the two amounts and the next day. */
const lire = (...ordre: Parameters<typeof getEffetProgrammes>) =>
  getEffetProgrammes(...ordre).map(({ key, interpolation = {} }) =>
    [key.split('.').at(-1), ...['date', 'montant', 'reduit', 'suivant'].map((nom) => interpolation[nom])]
      .join(' ')
      .trim(),
  );

test.each([
  ['a withdrawal of all that is available', retrait(10), PEE, [], ['arret']],
  ['what another order leaves', retrait(6), PEE, [autre], ['arret']],
  ['a withdrawal that leaves enough', retrait(7), PEE, [], []],
  ['a withdrawal that leaves less', retrait(9), PEE, [], ['dernier 2027-01-15 300 100 2027-01-15']],
  ['a withdrawal from another plan', retrait(10, { idDispositif: 'PEI' }), PEE, [], []],
  ['what more falls due before the next one', retrait(10), TOT, [], ['dernier 2027-01-15 300 200 2027-01-15']],
  [
    'a switch of all, still on its way then',
    arbitrage(10, '2027-01-15'),
    PEE,
    [],
    ['reporte 2027-01-15 300 300 2027-02-15'],
  ],
  ['a switch of all, over by then', arbitrage(10, '2027-01-14'), PEE, [], []],
  ['a switch of a part', arbitrage(9, '2027-01-15'), PEE, [], ['reduit 2027-01-15 300 100 2027-01-15']],
  ['a switch that waits for its price', arbitrage(10), PEE, [], ['attend 2027-01-15 300 300']],
  ['a switch to another plan', arbitrage(10, '2027-01-06', { PEI: 1 }), PEE, [], ['arret']],
  [
    'one that keeps a tenth',
    arbitrage(10, '2027-01-06', { PEE: 1, PEI: 9 }),
    PEE,
    [],
    ['dernier 2027-01-15 300 100 2027-01-15'],
  ],
  ['savings that fall due and are locked again', echeance(1000, 'REINV'), PEE, [], ['arret']],
  ['their payment, in part', echeance(900, 'RACH_TIT'), PEE, [], ['dernier 2027-01-15 300 100 2027-01-15']],
  ['their switch to another plan', echeance(1000, 'ARB', 'PEI'), PEE, [], ['arret']],
  ['their switch to another fund', echeance(1000, 'ARB'), PEE, [], ['reporte 2027-01-15 300 300 2027-02-15']],
])('regular withdrawals, after %s', (_, ordre, plans, operations, dites) => {
  expect(lire(ordre, [programme('PEE')], plans, operations, format)).toEqual(dites);
});

test('some regular withdrawals stop, others go on', () => {
  expect(lire(retrait(10), [programme('PEE'), programme('PEI')], PEE, [], format)).toEqual(['arret_partie']);
});
