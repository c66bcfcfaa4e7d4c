import { expect, test } from 'vitest';
import { type Dispositif } from './dispositifs.model';
import { getGestion, toPlan } from './plan';

test.each([
  ['PILOTE', 'pilote'],
  ['Piloté', 'pilote'],
  ['Libre', 'libre'],
  ['XYZ', 'libre'],
  [undefined, 'integrale'],
])('a plan whose record says %s is managed so: %s', (mode, gestion) => {
  expect(getGestion(mode)).toBe(gestion);
});

test('what a record leaves out is settled once', () => {
  const recu = {
    codeDispositif: 'D1',
    codeDispositifMetier: '',
    libelleDispositif: 'PEE',
    typeDispositif: 'PERCO',
    typeGestionnaire: 'ASSURANCE',
    codeRegroupement: 'RC',
    positionsSalarieFondsDto: [{ mtBrut: 1.1 }, { mtBrut: 2.2 }],
  } as unknown as Dispositif;
  expect(toPlan(recu)).toMatchObject({
    codeDispositifMetier: 'D1',
    libelleDispositifMetier: 'PEE',
    isAssurantiel: true,
    isContrat: true,
    mtBrut: 3.3,
  });
});
