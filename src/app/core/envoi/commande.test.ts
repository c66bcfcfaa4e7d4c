import { expect, test } from 'vitest';
import { type Operation } from '../operation';
import { uneInstruction, uneOperation } from '../operation/operation.testing';
import { COMMANDES, getSiennes, toTrace } from './commande';

const fonds = uneInstruction({ type: 'SOUS' });
const versement = (idOpeInd: string, montantBrut: number, changes: Partial<Operation> = {}) =>
  toTrace(
    uneOperation({
      idOpeInd,
      montantBrut,
      instructions: [fonds],
      reglements: [{ type: 'PRELEV', nomBeneficiaire: '' }],
      ...changes,
    }),
  );
const signe = { commande: COMMANDES.versement(100, 'PRELEV', [fonds]) };

test.each([
  ['nothing new', [], []],
  ['the payment, beside another one', [versement('A', 250), versement('B', 100)], ['B']],
  ['another one alone', [versement('A', 250)], []],
  ['two that fit', [versement('A', 100), versement('B', 100)], undefined],
  ['one that does not tell what it is', [versement('A', 100, { type: 'autre' })], undefined],
])('a payment of 100 € is looked for, and there is %s', (_, nouvelles, trouvees) => {
  expect(getSiennes(nouvelles, signe)?.map(({ idOpeInd }) => idOpeInd)).toEqual(trouvees);
});
