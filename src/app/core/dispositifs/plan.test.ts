import { expect, test } from 'vitest';
import { type Dispositif } from './dispositifs.model';
import { getDisponibilites } from './echeances';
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

test('no day frees the money of a contract, whatever its record names', () => {
  const position = {
    mtBrut: 10,
    mtBrutDispo: 10,
    nbParts: 1,
    positionSalarieFondsEchDto: [{ mtBrut: 10, nbParts: 1 }],
  };
  const recu = {
    typeDispositif: 'ART 83',
    codeRegroupement: 'RC',
    mtBrutDispo: 10,
    positionsSalarieFondsDto: [position],
  };
  const plan = toPlan(recu as unknown as Dispositif);
  expect(plan.mtBrutDispo).toBe(0);
  expect(getDisponibilites([{ listeDispositifsDto: [plan] }])).toMatchObject([{ quand: 'rente', total: 10 }]);
});
