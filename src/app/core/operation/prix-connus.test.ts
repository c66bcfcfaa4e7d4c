import { expect, test } from 'vitest';
import { uneInstruction, uneOperation } from './operation.testing';
import { auxPrixConnus } from './prix-connus';
import { getMontantConnu } from './reglements';

const source = (nombreDeParts: number, montantNet: number, changes = {}) =>
  uneInstruction({ indicateurArbitrage: 'Source', nombreDeParts, montantNet, derniereVl: 11, ...changes });
const cible = (montantNet: number) => uneInstruction({ indicateurArbitrage: 'Cible', montantNet });

test.each([
  ['is worth its parts at the last price', source(10, 100), [220, 216, 110, 110, 165, 55]],
  ['keeps what is sold already', source(10, 100, { dateVlReel: '2026-12-28' }), [210, 206, 100, 110, 157.5, 52.5]],
  [
    'stays as it was asked for where a price is missing',
    source(10, 100, { derniereVl: undefined }),
    [200, 196, 100, 100, 150, 50],
  ],
])('until it sells, a switch or a transfer %s', (_, vente, attendus) => {
  const lignes = [vente, source(10, 100, { idFonds: '102' }), cible(150), cible(50)];
  const instructions = lignes.map((ligne, i) => ({ ...ligne, idInstruction: String(i) }));
  for (const type of ['ARB', 'TRSF'] as const) {
    const operation = uneOperation({ type, montantBrut: 200, montantNet: 196, instructions });
    const lue = auxPrixConnus(operation);
    const montants = [lue.montantBrut, lue.montantNet, ...lue.instructions!.map(({ montantNet }) => montantNet)];
    expect([getMontantConnu(operation).isEstime, ...montants]).toEqual([true, ...attendus]);
  }
});
