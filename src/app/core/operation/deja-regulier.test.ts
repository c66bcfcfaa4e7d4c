import { expect, test } from 'vitest';
import { getDejaRegulier } from './deja-regulier';

const [id, frequence] = ['A', 'Mensuelle'];
const ancien = { id, montant: 50, frequence };
const ferme = { ...ancien, isFerme: true };

test.each([
  ['one', [ancien], 50, 'A'],
  ['two', [ancien, { ...ancien, id: 'B' }], 100, undefined],
  ['one in another rhythm', [{ ...ancien, frequence: 'Annuelle' }], undefined, 'A'],
  ['one that rests, whatever its rhythm', [{ ...ferme, frequence: 'Annuelle' }], 0, 'A'],
  ['one of two that rests', [ancien, ferme], undefined, undefined],
])('what goes on beside a new one: %s', (_, anciens, montant, seul) => {
  expect(getDejaRegulier(anciens, 'Mensuelle')).toEqual({ montant, id: seul });
});
