import { type Plan } from '@app/core/dispositifs';
import { expect, test } from 'vitest';
import { getPartsDispositif } from './parts';

const plan = (idDispositif: string, mtBrut: number, codeProfilDeRisque?: string, dateHorizonPlacement?: string) =>
  ({
    idDispositif,
    mtBrut,
    gestion: codeProfilDeRisque ? 'pilote' : 'libre',
    profilePilotageDto: codeProfilDeRisque && {
      codeProfilDeRisque,
      profilDeRisque: codeProfilDeRisque,
      dateHorizonPlacement,
    },
  }) as Plan;

test('one free part, and one for each risk profile', () => {
  const plans = [plan('1', 300, 'P'), plan('2', 1000), plan('3', 99.9, 'Q'), plan('4', 250.5), plan('5', 200.1, 'P')];
  expect(getPartsDispositif(plans).map(({ idDispositif, mtBrut }) => [idDispositif, mtBrut])).toEqual([
    ['2', 1250.5],
    ['1', 500.1],
    ['3', 99.9],
  ]);
  expect(plans[0].mtBrut).toBe(300);
});

test('one risk with two dates is two parts: the month alone counts', () => {
  const dates = ['2035-09-01T00:00:00.000+0200', '2046-09-01T00:00:00.000+0200', '2035-09-01T00:00:00.000+0100'];
  const parts = getPartsDispositif(dates.map((date, i) => plan(`${i}`, 100, 'P', date)));
  expect(parts.map(({ horizon, mtBrut }) => [horizon, mtBrut])).toEqual([
    [dates[0], 200],
    [dates[1], 100],
  ]);
});

test('a plan whose split stays the same changes by itself', () => {
  const plans = [plan('1', 300, 'P'), { ...plan('2', 100, 'P'), typePilotage: 'Gestion profilée' }];
  expect(getPartsDispositif(plans)).toMatchObject([{ mtBrut: 300 }, { mtBrut: 100 }]);
});

test('each compartment of a contract leads to its own page', () => {
  const contrat = [plan('1', 300, 'E'), plan('2', 1000, 'E')].map((dispositif) => ({
    ...dispositif,
    isContrat: true,
    libelleDispositif: `C${dispositif.idDispositif}`,
  }));
  expect(getPartsDispositif(contrat)).toMatchObject([
    { idDispositif: '1', poche: 'C1', profil: 'E', mtBrut: 300 },
    { idDispositif: '2', poche: 'C2', profil: 'E', mtBrut: 1000 },
  ]);
});

test.each([
  ['its only compartment', 1, 'C1'],
  ['several, which stand as one', 2, undefined],
])('a contract whose funds the saver chooses names %s', (_, nombre, poche) => {
  const contrat = Array.from({ length: nombre }, (_vide, i) => ({
    ...plan(`${i + 1}`, 100),
    isContrat: true,
    libelleDispositif: `C${i + 1}`,
  }));
  expect(getPartsDispositif(contrat)).toMatchObject([{ poche, mtBrut: 100 * nombre }]);
});

test('a pocket that is managed in its own way is named', () => {
  const poche = { libelleDispositif: 'PER, déduits', nom: 'PER', nomExact: 'PER, déduits' };
  const plans = [
    plan('1', 100),
    { ...plan('2', 50, 'P'), ...poche },
    { ...plan('3', 50, 'Q'), libelleDispositif: 'PEE' },
  ];
  expect(getPartsDispositif(plans).map((part) => part.poche)).toEqual([undefined, 'PER, déduits', undefined]);
});
