import { expect, test, vi } from 'vitest';
import { type Plan } from '../dispositifs';
import { type Operation } from '../operation/operation.model';
import { type RachatProgramme } from './rachat.model';
import { getNatureProgramme, limiterProgramme } from './reste-programme';

const tenu = (nom: string, idEntreprise: string, mtBrut: number) =>
  ({
    idDispositif: nom + idEntreprise,
    idEntreprise,
    libelleDispositifMetier: nom,
    positionsSalarieFondsDto: [
      {
        idFonds: 'A',
        positionSalarieFondsEchDto: [
          { mtBrut, nbParts: 1 },
          { dtEcheance: '2100-01-01', mtBrut: 5000, nbParts: 1 },
        ],
      },
    ],
  }) as unknown as Plan;

const programme = {
  idEnt: '1',
  montantRestant: 250,
  nombreOccurrencesDemande: 3,
  natureFiscale: 'RETRAITE_HVVDF',
  dateProchaineExecution: '2027-01-15',
  instructionsProgramme: [{ libelleDispositifMetier: 'PER' }],
} as unknown as RachatProgramme;

const ligne = (indicateurArbitrage?: 'Source' | 'Cible', changes = {}) => ({
  indicateurArbitrage,
  idDispositif: 'PER1',
  idFonds: 'A',
  typeDispositif: 'PERCO',
  nombreDeParts: 1,
  derniereVl: 130,
  montantNet: 200,
  dateEcheance: '2026-12-23',
  ...changes,
});
const vendue = ligne('Source', { dateVlReel: '2026-12-28' });
const arbitrage = (...instructions: object[]) => ({ type: 'ARB', statut: 'VALIDE', instructions }) as Operation;
const retrait = { type: 'RACH_AE', statut: 'VALIDE', typeAvoirs: 'DISPO', instructions: [ligne()] } as Operation;

test.each([
  ['all that is left', '1', 900, [], 250],
  ['what is available by now', '1', 130, [], 130],
  ['nothing', '1', 0, [], 0],
  ['nothing of what is asked for already', '1', 130, [retrait], 0],
  ['what is to change funds there', '1', 130, [arbitrage(ligne('Source'), ligne('Cible'))], 130],
  ['what comes back', '1', 30, [arbitrage(vendue, ligne('Cible'))], 230],
  ['nothing of what moves to another plan', '1', 30, [arbitrage(vendue, ligne('Cible', { idDispositif: 'PEE1' }))], 30],
  ['what the record says, where its plan is not known', '2', 130, [], 250],
])('other orders leave a regular withdrawal %s', (_, idEntreprise, disponible, operations, reste) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29T12:00Z') });
  // Another pocket of the plan is taxed otherwise, and not drawn on.
  const deduits = { ...tenu('PER', '1', 5000), idDispositif: 'VVDF', naturePoche: 'VVDF' };
  const plans = [tenu('PER', idEntreprise, disponible), deduits, tenu('PEE', '1', 5000), tenu('PER', '3', 5000)];
  const limite = limiterProgramme(programme, plans, operations);
  expect([limite.montantRestant, limite.nombreOccurrencesDemande]).toEqual([reste, reste < 250 ? undefined : 3]);
  vi.useRealTimers();
});

const change = (prix: string, ...vendues: object[]) => arbitrage(...vendues, ligne('Cible', { dateVlExecution: prix }));
const enAttente = ligne('Source');

test.each([
  ['finds what changes funds back by then', 130, 'Mensuelle', change('2027-01-13', enAttente), '2027-01-15'],
  ['is left out while all of it changes funds', 130, 'Mensuelle', change('2027-01-14', enAttente), '2027-02-15'],
  ['is left out while all of it is sold', 0, 'Mensuelle', change('2027-01-14', vendue), '2027-02-15'],
  ['is left out as often as that lasts', 130, 'Mensuelle', change('2027-04-20', enAttente), '2027-05-18'],
  ['comes back when it was to', 130, 'Trimestrielle', change('2027-01-14', enAttente), '2027-04-15'],
  ['takes what is left meanwhile', 500, 'Mensuelle', change('2027-01-14', enAttente), '2027-01-15'],
] as const)('a regular withdrawal %s', (_, disponible, frequence, operation, jour) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29T12:00Z') });
  const limite = limiterProgramme({ ...programme, frequence }, [tenu('PER', '1', disponible)], [operation]);
  expect(limite.dateProchaineExecution).toBe(jour);
  vi.useRealTimers();
});

test('retirement savings say what they are taxed as', () => {
  expect(['RETRAITE_HVVDF', 'RETRAITE', 'COURT_TERME', undefined].map(getNatureProgramme)).toEqual([
    'HVVDF',
    'RETRAITE',
    undefined,
    undefined,
  ]);
});
