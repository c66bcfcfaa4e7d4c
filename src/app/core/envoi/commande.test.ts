import { expect, test } from 'vitest';
import { uneInstruction, uneOperation } from '../operation/operation.testing';
import { COMMANDES, getSiennes, toTrace } from './commande';

const trace = (idOpeInd: string, ...commande: string[]) => ({ idOpeInd, commande });

test.each([
  ['one operation that fits', [trace('A', '1 2')], ['1 2'], ['A']],
  ['another one given meanwhile', [trace('A', '3 4')], ['1 2'], []],
  ['both', [trace('A', '3 4'), trace('B', '1 2')], ['1 2'], ['B']],
  ['one for each employer', [trace('A', 'a', 'b'), trace('B', 'c')], ['a', 'b', 'c'], ['A', 'B']],
  ['more than the order makes', [trace('A', '1 2'), trace('B', '1 2')], ['1 2'], undefined],
  ['a part of it', [trace('A', 'a')], ['a', 'b'], undefined],
  ['one whose record has a hole, beside it', [trace('A', '1 2'), toTrace(uneOperation())], ['1 2'], undefined],
  [
    'a letter that has come, beside it',
    [trace('A', '1 2'), toTrace(uneOperation({ casDeGestion: 'INT' }))],
    ['1 2'],
    ['A'],
  ],
  ['what names no order', [{ idOpeInd: 'A' }], undefined, ['A']],
])('found: %s', (_, nouvelles, commande, siennes) => {
  expect(getSiennes(nouvelles, { commande })?.map(({ idOpeInd }) => idOpeInd)).toEqual(siennes);
});

const vendue = (idFonds: string, nombreDeParts: number, changes = {}) =>
  uneInstruction({ idDispositif: '1', idFonds, nombreDeParts, ...changes });

test('an order is named alike when it is signed and when it is recorded, whatever the back end works out', () => {
  const ligne = (idFonds: string, montant?: number) => ({ idDispositif: '1', idFonds, montant });
  const ajout = vendue('9', 5, { origineAvoirs: 'ABD' });
  const source = { indicateurArbitrage: 'Source' as const };
  const cible = { indicateurArbitrage: 'Cible' as const, modeDeGestion: 'Piloté' as const, idDispositif: '2' };
  expect(
    [
      // Two due dates of one fund.
      toTrace(uneOperation({ type: 'RACH_AE', typeAvoirs: 'DISPO', instructions: [vendue('A', 1.5), vendue('A', 2)] })),
      toTrace(
        uneOperation({
          type: 'SOUS',
          montantBrut: 100,
          montantNet: 99,
          reglements: [{ type: 'PRELEV', nomBeneficiaire: '' }],
          instructions: [vendue('A', 3), ajout],
        }),
      ),
      toTrace(
        uneOperation({
          type: 'ARB',
          // A piloted plan chooses its funds by itself.
          instructions: [vendue('A', 3, source), vendue('B', 1, cible), vendue('C', 1, cible)],
        }),
      ),
    ].map(({ commande }) => commande),
  ).toEqual([
    COMMANDES.retrait('DISPO', [ligne('A', 3.5)]),
    COMMANDES.versement(100, 'PRELEV', [ligne('A', 100)]),
    COMMANDES.arbitrage([ligne('A', 3)], [{ idDispositif: '2', idFonds: 'B' }], ['2']),
  ]);
});
