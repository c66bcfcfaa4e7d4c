import { type Plan } from '@app/core/dispositifs';
import { type ProgrammeLimite } from '@app/core/rachat';
import { expect, test } from 'vitest';
import { getPlansProgramme, toRetrait, toVersement } from './programmes';

const programme = (changes: Partial<ProgrammeLimite>) =>
  ({
    id: '1',
    frequence: 'Mensuelle',
    montant: 100,
    nombreRachatsGeneres: 0,
    dateProchaineExecution: '2026-03-15T00:00:00.000Z',
    instructionsProgramme: [],
    ...changes,
  }) as unknown as ProgrammeLimite;

test.each([
  ['Mensuelle', 30, { annee: 2, mois: 6 }],
  ['Mensuelle', 23, { annee: 0, mois: 23 }],
  ['Trimestrielle', 8, { annee: 2, mois: 0 }],
  ['Annuelle', 5, { annee: 5, mois: 0 }],
  ['Mensuelle', undefined, undefined],
  ['Bimestrielle' as 'Mensuelle', 5, 'inconnue'],
] as const)('%s, asked for %s times, lasts %j', (frequence, nombreOccurrencesDemande, duree) => {
  const { retrait } = toRetrait(programme({ frequence, nombreOccurrencesDemande, montantRestant: 500 }));
  expect(retrait?.duree).toEqual(duree);
});

test.each([
  [107, false, 107],
  [107, true, undefined],
  [60, true, 60],
])(
  'the next withdrawal of 100 € that would be %s €, paid into regularly: %s, is told as %s',
  (montant, isVerse, dit) => {
    const { retrait } = toRetrait(programme({ prochainMontant: montant }), undefined, { isVerse });
    expect(retrait?.prochainMontant).toBe(dit);
  },
);

const ligne = (idDispositif: string, montantNet: number, libelleDispositifMetier = '') => ({
  idDispositif,
  montantNet,
  titreDuDispositif: idDispositif,
  libelleDispositifMetier,
  typeDeDispositif: 'PEE',
  modeGestionDispositif: 'LIBRE',
  nomFonds: 'F',
});

test('regular payments name each plan once, though a part of it is piloted', () => {
  const vvpInstruction = [ligne('A', 100, 'PEE'), ligne('B', 50, 'PEE'), ligne('C', 50, 'PER collectif')];
  const versement = {
    idOperation: '1',
    idDispositif: 'A',
    montantNet: 200,
    dateProchainInvestissement: '',
    vvpInstruction,
  };
  expect(toVersement(versement, []).plans).toEqual(['PEE', 'PER collectif']);
});

test('regular payments into two pockets of a plan have two names', () => {
  const per = { codeDispositifMetier: 'P', libelleDispositifMetier: 'PER', mtBrut: 9, positionsSalarieFondsDto: [] };
  const poche = (idDispositif: string, libelleDispositif: string) =>
    ({ ...per, idDispositif, libelleDispositif }) as unknown as Plan;
  const plans = [poche('A', 'PER, déduit'), poche('B', 'PER, non déduit')];
  const versement = { idOperation: '1', montantNet: 50, dateProchainInvestissement: '' };
  const dits = [
    { ...versement, idDispositif: 'A' },
    { ...versement, idDispositif: 'B', vvpInstruction: [ligne('B', 50, 'PER')] },
  ].map((un) => toVersement(un, plans).plans);
  expect(dits).toEqual([['PER, déduit'], ['PER, non déduit']]);
});

test('an instalment stands under its plans, each with its sum to the cent', () => {
  const plans = getPlansProgramme([ligne('A', 50.1), ligne('B', 60), ligne('A', 39.9)]);
  expect(plans.map(({ titre, montant, instructions }) => [titre, montant, instructions.length])).toEqual([
    ['A', 90, 2],
    ['B', 60, 1],
  ]);
});
