import { type ContratPer } from '../individu/individu.model';
import { getCartes, getCompartimentDetail, getOriginDetail } from './cartes';
import { type Dispositif, type PositionFonds } from './dispositifs.model';
import { toPlans } from './plan';

const plan = (changes: Partial<Dispositif>) =>
  toPlans([
    {
      idDispositif: '1',
      idEntreprise: '1',
      nomEntreprise: 'E',
      codeDispositif: 'D',
      codeDispositifMetier: 'PEE',
      codeRegroupement: 'ES',
      libelleDispositif: 'Plan',
      typeDispositif: 'PEE',
      mtBrut: 0,
      mtBrutDispo: 0,
      positionsSalarieFondsDto: [],
      ...changes,
    },
  ])[0];

const fonds = (mtBrut: number, nbParts = 1) => [{ idFonds: 'F', mtBrut, nbParts } as PositionFonds];

test('plans of one business code make one card, summed to the cent', () => {
  const [carte, ...others] = getCartes([
    plan({ mtBrut: 4.35, mtBrutDispo: 4.35, ordreAffichageDispositif: 2 }),
    plan({ mtBrut: 1.1, mtBrutDispo: 1.1, ordreAffichageDispositif: 5 }),
  ]);
  expect(others).toEqual([]);
  expect(carte).toMatchObject({ mtBrut: 5.45, mtBrutDispo: 5.45, ordreAffichage: 5, libelleCarte: 'Plan' });
});

test('cards come by family, then by their display order as a number', () => {
  const order = [
    ['HES', 1],
    ['ES', 10],
    ['RC', 1],
    ['ES', 9],
    ['ER', 1],
  ] as const;
  const cartes = getCartes(
    order.map(([codeRegroupement, ordreAffichageDispositif], i) =>
      plan({ codeRegroupement, ordreAffichageDispositif, codeDispositifMetier: `P${i}` }),
    ),
  );
  expect(cartes.map(({ codeDispositifMetier }) => codeDispositifMetier)).toEqual(['P3', 'P1', 'P4', 'P2', 'P0']);
});

test('plans without a business code keep their own, and each opens', () => {
  const cartes = getCartes([
    plan({ codeDispositifMetier: '', codeDispositif: 'A', mtBrut: 1 }),
    plan({ codeDispositifMetier: '', codeDispositif: 'B', mtBrut: 2 }),
    plan({ codeDispositifMetier: '', codeDispositif: 'A', mtBrut: 3 }),
  ]);
  expect(cartes.map(({ codeDispositifMetier, mtBrut }) => [codeDispositifMetier, mtBrut])).toEqual([
    ['A', 4],
    ['B', 2],
  ]);
});

test('a closed plan without money has a card while some is on its way there, or an annuity is paid out', () => {
  const vide = plan({ flagDispositifSousAutorise: false, idContratPER: 'C1' });
  expect(getCartes([vide])).toEqual([]);
  expect(getCartes([vide], [], [], [vide])).toHaveLength(1);
  const contrat = { idContrat: 'C1' } as ContratPer;
  expect(getCartes([vide], [], [contrat])).toEqual([]);
  const autre = plan({ codeDispositifMetier: 'A', idContratPER: 'C2' });
  const cartes = getCartes(
    [vide, autre],
    [],
    [
      { ...contrat, enRente: true },
      { ...contrat, idContrat: 'C2' },
    ],
  );
  expect(cartes.map(({ isEnRente }) => isEnRente).sort()).toEqual([false, true]);
});

test('a fund is split by origin, or by compartment', () => {
  const [pacte] = getCartes([
    plan({ naturePoche: 'VVDF', positionsSalarieFondsDto: fonds(0) }),
    plan({ naturePoche: 'CO', positionsSalarieFondsDto: fonds(20, 2) }),
    plan({ naturePoche: 'ES', positionsSalarieFondsDto: fonds(0.1) }),
    plan({ naturePoche: 'INT', positionsSalarieFondsDto: fonds(0.2) }),
  ]);
  expect(getOriginDetail(pacte, 'F')).toEqual({
    retraite: { mtBrut: 20, nbParts: 2 },
    employeur: { mtBrut: 0.3, nbParts: 2 },
  });

  const [contrat] = getCartes([
    plan({ dispositifArt83: true, libelleDispositif: 'C1', positionsSalarieFondsDto: fonds(1) }),
    plan({ dispositifArt83: true, libelleDispositif: 'C2', positionsSalarieFondsDto: fonds(2) }),
    plan({ dispositifArt83: true, libelleDispositif: 'C1', positionsSalarieFondsDto: fonds(3) }),
  ]);
  expect(getCompartimentDetail(contrat, 'F')).toEqual([
    { libelleCompartiment: 'C1', mtBrut: 4, nbParts: 2 },
    { libelleCompartiment: 'C2', mtBrut: 2, nbParts: 1 },
  ]);
  expect(getCompartimentDetail(pacte, 'F')).toBeUndefined();
});
