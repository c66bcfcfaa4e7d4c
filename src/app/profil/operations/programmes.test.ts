import { type ProgrammeLimite } from '@app/core/rachat';
import { expect, test } from 'vitest';
import { getFinEstimee, getPlansProgramme, toRetrait } from './programmes';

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

test.each<[string, Partial<ProgrammeLimite>, string | undefined]>([
  ['the rest makes one more', { montantRestant: 250 }, '2026-05-15'],
  ['exact amounts make none', { montantRestant: 300.3, montant: 100.1 }, '2026-05-15'],
  [
    'three of 10.10 in 30.30',
    { montantRestant: 30.3, montant: 10.1, dateProchaineExecution: '2026-01-15' },
    '2026-03-15',
  ],
  [
    'six are left of thirty',
    {
      montantRestant: 60.3,
      montant: 10.05,
      nombreOccurrencesDemande: 30,
      nombreRachatsGeneres: 24,
      dateProchaineExecution: '2026-01-15',
    },
    '2026-06-15',
  ],
  [
    'the count ends a quarterly one first',
    { montantRestant: 1000, frequence: 'Trimestrielle', nombreOccurrencesDemande: 8, nombreRachatsGeneres: 3 },
    '2027-03-15',
  ],
  ['less than one is left of a counted one', { montantRestant: 40, nombreOccurrencesDemande: 12 }, '2026-03-15'],
  ['nothing is left', { montantRestant: 0 }, '2026-03-15'],
  ['nobody knows the next day', { montantRestant: 250, dateProchaineExecution: undefined }, undefined],
])('%s', (_, changes, fin) => expect(getFinEstimee(programme(changes))?.slice(0, 10)).toBe(fin));

test.each([
  ['Mensuelle', 30, { annee: 2, mois: 6 }],
  ['Mensuelle', 23, { annee: 0, mois: 23 }],
  ['Trimestrielle', 8, { annee: 2, mois: 0 }],
  ['Annuelle', 5, { annee: 5, mois: 0 }],
  ['Mensuelle', undefined, undefined],
] as const)('%s, asked for %s times, lasts %j', (frequence, nombreOccurrencesDemande, duree) => {
  const { retrait } = toRetrait(programme({ frequence, nombreOccurrencesDemande, montantRestant: 500 }));
  expect(retrait?.duree).toEqual(duree);
});

test('an instalment stands under its plans, each with its sum to the cent', () => {
  const ligne = (idDispositif: string, montantNet: number) => ({
    idDispositif,
    montantNet,
    titreDuDispositif: idDispositif,
    libelleDispositifMetier: '',
    typeDeDispositif: 'PEE',
    modeGestionDispositif: 'LIBRE',
    nomFonds: 'F',
  });
  const plans = getPlansProgramme([ligne('A', 50.1), ligne('B', 60), ligne('A', 39.9)]);
  expect(plans.map(({ titre, montant, instructions }) => [titre, montant, instructions.length])).toEqual([
    ['A', 90, 2],
    ['B', 60, 1],
  ]);
});
