import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Plan } from '../dispositifs';
import { type Operation } from '../operation';
import { type Mouvement } from '../operation/mouvement';
import { getEffetProgrammes } from './effet-programmes';
import { getMouvement } from './epargne-retirable';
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
        vl: 100,
        nbParts: 12,
        positionSalarieFondsEchDto: [
          { mtBrut: 1000, nbParts: 10 },
          { dtEcheance, mtBrut: 200, nbParts: 2 },
        ],
      },
    ],
  }) as unknown as Plan;
const programme = (nom: string, changes: Partial<RachatProgramme> = {}) =>
  ({
    idEnt: '1',
    frequence: 'Mensuelle',
    montant: 300,
    montantRestant: 900,
    nombreOccurrencesDemande: 3,
    dateProchaineExecution: '2027-01-15',
    instructionsProgramme: [{ libelleDispositifMetier: nom }],
    ...changes,
  }) as RachatProgramme;
const vente = (montant: number, changes = {}) => ({ idDispositif: 'PEE', idFonds: 'A', montant, ...changes });
const retrait = (montant: number, changes = {}): Mouvement => ({ ventes: [vente(montant, changes)], achats: [] });
const arbitrage = (montant: number, fin?: string, vers: Record<string, number> = { PEE: 1 }): Mouvement => ({
  ventes: [vente(montant, { echeance: '2026-01-01' })],
  achats: Object.entries(vers).map(([idDispositif, part]) => ({ idDispositif, montant: montant * part, fin })),
});
/** What becomes of 1000 € that have fallen due, or may become of them. */
const echeance = (
  montantNet: number,
  type: 'REINV' | 'ARB' | 'RACH_TIT',
  idDispositif = 'PEE',
  statut: Operation['statut'] = 'FIN_SAISIE',
) =>
  ({
    type: 'ECHLEG',
    statut,
    datePrevComptaFCP: '2027-01-15',
    operationCollective: { idDispositif1: 'PEE' } as Operation['operationCollective'],
    specifiqueEcheanceLegale: { montantSource: 1000, nbPartsSource: 10 } as Operation['specifiqueEcheanceLegale'],
    montantBrutArbitre: montantNet,
    instructions: [
      { type, statut, idDispositif, montantNet, ...(type !== 'RACH_TIT' && { indicateurArbitrage: 'Cible' }) },
      { type: 'ARB', idDispositif: 'PEE', indicateurArbitrage: 'Cible', statut: 'ANNULE' },
    ],
  }) as Operation;
const autre = {
  type: 'RACH_AE',
  statut: 'VALIDE',
  typeAvoirs: 'DISPO',
  instructions: [{ idDispositif: 'PEE', idFonds: 'A', nombreDeParts: 4 }],
} as Operation;

/** It waits for an answer, and pays out all of them without one. */
const courrier = {
  ...echeance(NaN, 'ARB', 'PEE', 'EN_COURS'),
  operationCollective: { idDispositif1: 'PEE', optionDefautEcheanceLegale: 'REMB' } as Operation['operationCollective'],
};

/** A retired saver pays in for retirement. */
const cheque = {
  type: 'SOUS',
  statut: 'FIN_SAISIE',
  reglements: [{ type: 'CHQIN', montant: 500 }],
  instructions: [{ idDispositif: 'PEE', typeDispositif: 'PERCO', montantNet: 500 }],
} as Operation;

const [PEE, TOT] = ['2030-06-01', '2027-01-10'].map((echeance) => [plan('PEE', echeance), plan('PEI')]);
const format = { transform: (valeur: unknown) => (valeur ? String(valeur).slice(0, 10) : null) };

/** The name of each sentence, with its day, the two amounts and the next day, or the last month. */
const lire = (...ordre: Parameters<typeof getEffetProgrammes>) =>
  getEffetProgrammes(...ordre).map(({ key, interpolation = {} }) =>
    [key.split('.').at(-1), ...['date', 'montant', 'reduit', 'suivant', 'fin'].map((nom) => interpolation[nom])]
      .filter(Boolean)
      .join(' '),
  );

test('savings that are asked for from former employers may keep regular withdrawals going', () => {
  const lireSi = (rejoint: string, montant = 1000) =>
    lire(retrait(montant), [programme('PEE')], PEE, [], format, rejoint);
  expect([lireSi('1'), lireSi('2'), lireSi('1', 100)]).toEqual([['arret_sans_transfert'], ['arret'], []]);
});

test.each([
  ['nothing', retrait(1000), ['plus_tot_selon_versement']],
  ['one of them', retrait(700), ['plus_tot_selon_versement']],
  ['a part of the next one', retrait(900), ['plus_tot_selon_versement']],
  ['enough', retrait(100), []],
  ['all on its way then', arbitrage(1000, '2027-01-15'), ['incertain 2027-01-15 300 300 2027-02-15']],
])('regular payments may keep regular withdrawals going after an order that leaves %s', (_, ordre, dites) => {
  expect(lire(ordre, [programme('PEE')], PEE, [], format, undefined, () => true)).toEqual(dites);
});

test('regular payments that come too late keep nothing going', () => {
  const lireSi = (jour: string) =>
    lire(retrait(1000), [programme('PEE')], PEE, [], format, undefined, ({ fin = '' }) => jour < fin);
  expect([lireSi('2027-01-14'), lireSi('2027-01-15')]).toEqual([['plus_tot_selon_versement'], ['arret']]);
});

test.each([
  ['leaves something to both', [vente(700)], ['plus_tot_selon_versement']],
  [
    'empties both plans',
    [vente(1000), vente(1000, { idDispositif: 'PEI' })],
    ['arret_partie', 'plus_tot_selon_versement_partie'],
  ],
])(
  'regular payments into the other plan of one of two regular withdrawals, after an order that %s',
  (_, ventes, dites) => {
    const deux = programme('PEE', {
      instructionsProgramme: PEE.map(({ idDispositif: nom }) => ({ libelleDispositifMetier: nom })),
    });
    const isAlimente = ({ instructionsProgramme }: Pick<RachatProgramme, 'instructionsProgramme'>) =>
      instructionsProgramme.length > 1;
    const ordre = { ventes, achats: [] };
    expect(lire(ordre, [programme('PEE'), deux], PEE, [], format, undefined, isAlimente)).toEqual(dites);
  },
);

test.each([
  ['a withdrawal of all that is available', retrait(1000), PEE, [], ['arret']],
  ['the same, before a cheque has come', retrait(1000), PEE, [cheque], ['arret_sans_versement']],
  ['what another order leaves', retrait(600), PEE, [autre], ['arret']],
  ['a withdrawal that leaves enough', retrait(100), PEE, [], []],
  ['a withdrawal that leaves less to the last one', retrait(110), PEE, [], ['reduit 2027-03-15 300 290']],
  ['a withdrawal that leaves one of them', retrait(700), PEE, [], ['plus_tot_vers 2027-01-15']],
  ['the same, beside a letter that may take that one', retrait(700), PEE, [courrier], ['plus_tot']],
  ['a withdrawal that leaves less', retrait(900), PEE, [], ['dernier 2027-01-15 300 100 2027-01-15']],
  ['a withdrawal from another plan', retrait(1000, { idDispositif: 'PEI' }), PEE, [], []],
  ['what more falls due before the next one', retrait(1000), TOT, [], ['dernier 2027-01-15 300 200 2027-01-15']],
  ['the release of what was to fall due', retrait(200, { isLibere: true }), PEE, [], []],
  ['the same, where it was to pay one', retrait(200, { isLibere: true }), TOT, [autre], ['plus_tot_vers 2027-02-15']],
  [
    'a switch of all, still on its way then',
    arbitrage(1000, '2027-01-15'),
    PEE,
    [],
    ['reporte 2027-01-15 300 300 2027-02-15'],
  ],
  ['a switch of all, over by then', arbitrage(1000, '2027-01-14'), PEE, [], []],
  ['a switch of a part', arbitrage(900, '2027-01-15'), PEE, [], ['reduit 2027-01-15 300 100 2027-01-15']],
  ['a switch of all that waits for its price', arbitrage(1000), PEE, [], ['attend 2027-01-15 300 300']],
  ['the same of a part', arbitrage(900), PEE, [], ['incertain 2027-01-15 300 300 2027-01-15']],
  ['a switch to another plan', arbitrage(1000, '2027-01-06', { PEI: 1 }), PEE, [], ['arret']],
  [
    'one that keeps a tenth',
    arbitrage(1000, '2027-01-06', { PEE: 0.1, PEI: 0.9 }),
    PEE,
    [],
    ['dernier 2027-01-15 300 100 2027-01-15'],
  ],
  ['savings that fall due and are locked again', echeance(1000, 'REINV'), PEE, [], ['arret']],
  ['their payment, in part', echeance(900, 'RACH_TIT'), PEE, [], ['dernier 2027-01-15 300 100 2027-01-15']],
  ['their switch to another plan', echeance(1000, 'ARB', 'PEI'), PEE, [], ['arret']],
  ['their switch to another fund', echeance(1000, 'ARB'), PEE, [], ['reporte 2027-01-15 300 300 2027-02-15']],
  ['a withdrawal beside a letter without an answer', retrait(100), PEE, [echeance(NaN, 'ARB', 'PEE', 'EN_COURS')], []],
])('regular withdrawals, after %s', (_, ordre, plans, operations, dites) => {
  const mouvement = 'achats' in ordre ? ordre : getMouvement(ordre, plans)!;
  expect(lire(mouvement, [programme('PEE')], plans, operations, format)).toEqual(dites);
});

test.each([
  [5, []],
  [10, ['plus_tot_vers 2032-09-15']],
])('regular withdrawals over ten years, after savings are locked again for %s years', (dureeBlocage, dites) => {
  const plans = PEE.map((un) => ({ ...un, dureeBlocage }));
  const longs = programme('PEE', { montant: 10, nombreOccurrencesDemande: undefined });
  expect(lire(getMouvement(echeance(500, 'REINV'), plans)!, [longs], plans, [], format)).toEqual(dites);
});

test('a switch brings into the next plan what it sells, less its fees', () => {
  const ordre = {
    type: 'ARB',
    statut: 'VALIDE',
    frais: [{ type: 'FRAIS', montantTTC: 50 }],
    instructions: [
      { idDispositif: 'PEE', idFonds: 'A', indicateurArbitrage: 'Source', nombreDeParts: 10 },
      { idDispositif: 'PEI', idFonds: 'A', indicateurArbitrage: 'Cible', montantNet: 900 },
    ],
  } as Operation;
  const { ventes, achats } = getMouvement(ordre, PEE)!;
  expect([ventes, achats].map(([{ montant }]) => montant)).toEqual([1000, 950]);
});

const sansFin = { montant: 100, nombreOccurrencesDemande: undefined };
test.each([
  ['some stop, others go on', retrait(1000), [programme('PEE'), programme('PEI')], ['arret_partie']],
  ['some end earlier', retrait(700), [programme('PEE'), programme('PEI')], ['plus_tot_vers_partie 2027-01-15']],
  [
    'two of a day go on beside a switch of most of what they draw on',
    arbitrage(950, '2027-01-15'),
    [programme('PEE', sansFin), programme('PEE', sansFin)],
    ['reduit 2027-01-15 100 50 2027-01-15', 'reporte 2027-01-15 100 100 2027-02-15'],
  ],
  [
    'those that share money lose some of it together',
    retrait(300),
    [programme('PEE', sansFin), programme('PEE', sansFin)],
    ['plus_tot'],
  ],
  [
    'until nothing is left ends a year earlier',
    retrait(600),
    [programme('PEE', { montant: 50, nombreOccurrencesDemande: undefined })],
    ['plus_tot_vers 2027-08-16'],
  ],
  ['some cents make no difference', retrait(0.01), [programme('PEE', { ...sansFin, montant: 1000 })], []],
  [
    'none is told a day where it has none',
    retrait(900),
    [programme('PEE', { dateProchaineExecution: '' })],
    ['plus_tot'],
  ],
])('of several regular withdrawals: %s', (_, ordre, programmes, dites) => {
  expect(lire(ordre, programmes, PEE, [], format)).toEqual(dites);
});

test.each([
  ['all that is open', 1000, [programme('PEE')], ['arret_ferme']],
  ['all that is open to one of them', 1000, [programme('PEE'), programme('PEI')], ['arret_ferme_partie']],
  ['less', 700, [programme('PEE')], ['plus_tot_selon_versement']],
  ['nearly all', 900, [programme('PEE')], ['dernier_ferme 2027-01-15 300 100 2027-01-15']],
])(
  'regular withdrawals whose other fund is closed to withdrawals, after one of %s',
  (_, montant, programmes, dites) => {
    const ferme = {
      idFonds: 'B',
      mtBrut: 500,
      positionSalarieFondsEchDto: [{ mtBrut: 500, nbParts: 5, nbPartsBloqueRachat: 5 }],
    };
    const [pee, pei] = PEE;
    const positionsSalarieFondsDto = [...pee.positionsSalarieFondsDto, ferme] as Plan['positionsSalarieFondsDto'];
    expect(lire(retrait(montant), programmes, [{ ...pee, positionsSalarieFondsDto }, pei], [], format)).toEqual(dites);
  },
);

test.each([
  ['the fund that stands for it', 'A'],
  ['another one', 'B'],
])('of what moves to a piloted plan, a part can be withdrawn where %s is closed to that', (_, ferme) => {
  const tenir = (idFonds: string, mtBrut: number) => ({
    idFonds,
    mtBrut,
    positionSalarieFondsEchDto: [{ mtBrut, nbParts: 1, nbPartsBloqueRachat: idFonds === ferme ? 1 : 0 }],
  });
  const positionsSalarieFondsDto = [tenir('A', 0.5), tenir('B', 0.5)];
  const pilote = { ...plan('PIL'), gestion: 'pilote', mtBrut: 1, positionsSalarieFondsDto } as unknown as Plan;
  const ordre = {
    ...arbitrage(1000),
    achats: [{ idDispositif: 'PIL', idFonds: 'A', montant: 1000, fin: '2027-01-04' }],
  };
  const tous = { instructionsProgramme: ['PEE', 'PIL'].map((nom) => ({ libelleDispositifMetier: nom })) };
  expect(lire(ordre, [programme('PEE', tous as Partial<RachatProgramme>)], [...PEE, pilote], [], format)).toEqual([
    'plus_tot_selon_versement',
  ]);
});
