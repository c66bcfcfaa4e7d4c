/*
 * Checks how single half-day slots are gathered into days.
 */
import { type Creneau, type DemiJournee } from './rendez-vous.service';
import { expect, test } from 'vitest';
import { getCalendrier } from './calendrier';

const creneau = (jour: string, numCreneau: DemiJournee, nbRdvPris = 0): Creneau => ({
  dateRdv: `${jour}T00:00:00.000Z`,
  numCreneau,
  nbRdvPossible: 2,
  nbRdvPris,
});

// On 6 June the morning has 2 of 2 places taken, so the afternoon alone is free, until it is the
// booked one. 5 June has no afternoon slot.
test('halves belong to their own day, also where one is missing', () => {
  const creneaux = [creneau('2023-06-05', 0), creneau('2023-06-06', 0, 2), creneau('2023-06-06', 1)];
  expect(getCalendrier(creneaux)).toEqual([
    { jour: '2023-06-05', libres: [true, false] },
    { jour: '2023-06-06', libres: [false, true] },
  ]);
  expect(getCalendrier(creneaux, { jour: '2023-06-06', numCreneau: 1 })[1].libres).toEqual([false, false]);
});
