import { expect, test } from 'vitest';
import { partagerCommeAvoirs } from './comme-avoirs';

const fond = (idFonds: string, mtBrut: number, min = 0) => ({
  ...{ idDispositif: '1', idFonds, libelleFonds: `Fonds ${idFonds}`, mtBrut, min },
});

test.each([
  ['goes to the others', false, { '1-A': 50.04, '1-B': 25.02 }],
  ['is left to the saver as well', true, { '1-A': 40.05, '1-B': 20.03 }],
])('each fund that takes nothing says why; the share of a closed one %s', (_, isFermeLaisse, lignes) => {
  const offerts = [fond('A', 200), fond('B', 100), fond('C', 100), fond('D', 1, 10), fond('E', 0), fond('G', 500)];
  const fermes = [fond('F', 100), { ...fond('A', 0), idDispositif: '2' }];
  const raisons: Partial<Record<string, 'refuse' | 'quitte'>> = { C: 'refuse', G: 'quitte' };
  const getRaison = ({ idFonds }: { idFonds: string }) => raisons[idFonds];
  const partage = partagerCommeAvoirs(100, offerts, { getRaison, fermes, isFermeLaisse });
  expect(partage).toEqual({
    lignes,
    sans: [
      { fonds: 'Fonds C', raison: 'refuse' },
      { fonds: 'Fonds D', raison: 'petit' },
      { fonds: 'Fonds G', raison: 'quitte' },
      { fonds: 'Fonds F', raison: 'ferme' },
    ],
  });
});
