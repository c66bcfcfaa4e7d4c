import { type Carte } from '@app/core/dispositifs';
import { expect, test } from 'vitest';
import { getOrigines } from './origines';

const plan = (naturePoche: string, mtBrut: number, mtPMV = 0) => ({
  naturePoche,
  mtBrut,
  libelleDispositif: naturePoche,
  positionsSalarieFondsDto: [
    { idFonds: 'F', mtBrut, mtPMV, nbParts: 1, mtBrutDispo: 0, positionSalarieFondsEchDto: [] },
  ],
});
const carte = (flagDeployePacte: boolean, ...listeDispositifsDto: ReturnType<typeof plan>[]) =>
  ({ flagDeployePacte, listeDispositifsDto }) as unknown as Carte;

test('voluntary payments come first, the deducted ones after the others', () => {
  const origines = getOrigines(
    carte(true, plan('ES', 1000), plan('VVDF', 1000, 100), plan('VVNDF', 500, -20), plan('ES', 250.5), plan('CO', 0)),
  );
  expect(origines.map(({ nature, mtBrut }) => [nature, mtBrut])).toEqual([
    ['VV', 1500],
    ['ES', 1250.5],
  ]);
  expect(origines[0].lignes).toEqual([
    { nature: 'VVNDF', mtBrut: 500, verse: 520, mtPMV: -20 },
    { nature: 'VVDF', mtBrut: 1000, verse: 900, mtPMV: 100 },
  ]);
  expect(origines[0].fonds).toMatchObject([{ idFonds: 'F', mtBrut: 1500 }]);
});

test('one kind of voluntary payments keeps its own name', () => {
  expect(getOrigines(carte(true, plan('VVDF', 1000))).map(({ nature }) => nature)).toEqual(['VVDF']);
});

test('a compartment that holds payments of both kinds has a line for each', () => {
  const dans = (compartiment: ReturnType<typeof plan>) => ({ ...compartiment, codePocheEpargneRetraite: 'C1' });
  const [volontaires] = getOrigines(carte(true, dans(plan('VVDF', 1000)), dans(plan('VVNDF', 500.5))));
  expect(volontaires.dispositifs.map(({ mtBrut, naturePoche }) => [naturePoche, mtBrut])).toEqual([
    ['VVNDF', 500.5],
    ['VVDF', 1000],
  ]);
});

test('compartments are not joined', () => {
  expect(getOrigines(carte(false, plan('VVDF', 1), plan('VVNDF', 2))).map(({ libelle }) => libelle)).toEqual([
    'VVDF',
    'VVNDF',
  ]);
});

test.each([
  ['one gain is not known', [{ mtPMV: 100 }, {}], { mtPMV: undefined, verse: undefined }],
  ['money lent to the employer has none', [{ mtPMV: 100 }, { nature: 'CCB' }], { mtPMV: 100, verse: 1900 }],
  ['all is lent', [{ nature: 'CCB' }], { mtPMV: undefined, verse: 1000 }],
  ['the funds are not known', [], { mtPMV: undefined, verse: undefined }],
])('what was paid in, where %s', (_, fonds, attendu) => {
  const positionsSalarieFondsDto = fonds.map((fond, i) => ({ idFonds: `${i}`, mtBrut: 1000, nbParts: 1, ...fond }));
  const tenu = { naturePoche: 'VVDF', mtBrut: 1000 * (fonds.length || 1), positionsSalarieFondsDto };
  const [{ lignes }] = getOrigines({ flagDeployePacte: true, listeDispositifsDto: [tenu] } as unknown as Carte);
  expect(lignes).toEqual([{ nature: 'VVDF', mtBrut: tenu.mtBrut, ...attendu }]);
});
