import { type Dispositif, getNewArrayDispos } from '@app/core/dispositifs';
import { getSomme } from '@app/core/utils/money';
import { expect, test } from 'vitest';
import { type PlanChoisi } from '../versement.provider';
import { getAutresPlans, getEffetVersement } from './effet-versement';

const dispositif = (idDispositif: string, typeDispositif: string) =>
  ({
    idDispositif,
    typeDispositif,
    codeDispositifMetier: typeDispositif,
    libelleDispositifMetier: typeDispositif,
    codeRegroupement: typeDispositif === 'PEE' ? 'ES' : 'ER',
    dureeBlocage: 5,
    positionsSalarieFondsDto: ['A', 'B'].map((idFonds) => ({ idFonds, libelleFonds: `Fonds ${idFonds}` })),
  }) as Dispositif;

test('a top-up arrives where the employer pays it, also in funds and plans that the saver did not choose', () => {
  const dispositifs = [dispositif('1', 'PEE'), dispositif('2', 'PERCO')];
  const [plan] = getNewArrayDispos(dispositifs);
  const parts = [{ idDispositif: '1', idFonds: 'A', libelle: 'Fonds A', brut: 100, net: 100 }];
  const choisis: PlanChoisi[] = [{ code: 'PEE', montant: 100, frais: 0, plan, parts }];
  const ajout = (idDispositif: string, idFonds: string, mtAbondementNet: number) => {
    return { idDispositif, idDispositifGenerateur: '1', idFonds, mtAbondementBrut: 0, mtAbondementNet };
  };
  const abondement = {
    mtAbondementBrut: 66.44,
    mtAbondementNet: 60,
    listeAbondementSimulationDetails: [
      ajout('1', 'A', 30),
      ajout('1', 'B', 20),
      ajout('2', 'A', 10),
      ajout('2', 'B', 0),
    ],
  };
  const autres = getAutresPlans(choisis, abondement, dispositifs);
  const jours = new Map([
    ['A', '2026-12-24'],
    ['B', '2026-12-31'],
  ]);
  const commun = { jours, montant: 100, frais: 0, source: '', isDebite: true, aujourdhui: new Date('2026-12-23') };
  const { arrivees = [] } = getEffetVersement({ ...commun, choisis, autres, abondement });
  expect(arrivees.map(({ libelle, montant }) => [libelle, montant])).toEqual([
    ['PEE', 150],
    ['PERCO', 10],
  ]);
  expect(arrivees.flatMap(({ fonds = [] }) => fonds.map((f) => [f.libelleFonds, f.montant, f.ajout]))).toEqual([
    ['Fonds A', 130, 30],
    ['Fonds B', 20, 20],
    ['Fonds A', 10, 10],
  ]);
  // Each fund has its own price day.
  expect(arrivees[0].fonds?.map(({ jour }) => jour)).toEqual(['2026-12-24', '2026-12-31']);
  expect(getSomme(arrivees.map(({ montant }) => montant))).toBe(160);
  expect(arrivees.map(({ blocage }) => blocage)).toEqual(['2031-12-23', 'retraite']);
});
