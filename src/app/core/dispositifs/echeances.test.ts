import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Carte, type Echeance } from './dispositifs.model';
import { getDisponibilites, getDispoFerme } from './echeances';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-06-15T22:30:00Z') }));
afterEach(() => void vi.useRealTimers());

const fonds = (idFonds: string, ...lines: [string | undefined, number][]) => ({
  idFonds,
  libelleFonds: `Fonds ${idFonds}`,
  positionSalarieFondsEchDto: lines.map(([dtEcheance, mtBrut]): Echeance => ({
    dtEcheance,
    mtBrut,
    nbParts: mtBrut / 10,
  })),
});
const carte = (...positionsSalarieFondsDto: ReturnType<typeof fonds>[]) =>
  ({ listeDispositifsDto: [{ positionsSalarieFondsDto }] }) as unknown as Carte;

test('groups money by the day on which it is free', () => {
  const cartes = [
    carte(
      fonds('A', [undefined, 100.1], ['2026-06-16T00:00:00Z', 0.2], ['2028-06-01T00:00:00Z', 50]),
      fonds('B', ['2028-06-01T00:00:00Z', 25.5], ['2030-01-01T00:00:00Z', 0], ['2100-01-01T00:00:00Z', 7]),
    ),
    carte(fonds('A', ['2027-01-01T00:00:00Z', 10], ['2020-01-01T00:00:00Z', 200.2])),
  ];
  // In Paris it is already the 16th.
  expect(getDisponibilites(cartes).map(({ quand, jour, total }) => [quand, jour, total])).toEqual([
    ['maintenant', undefined, 300.5],
    ['date', '2027-01-01', 10],
    ['date', '2028-06-01', 75.5],
    ['retraite', undefined, 7],
  ]);
  expect(getDisponibilites(cartes)[0].fonds).toEqual([
    { idFonds: 'A', libelleFonds: 'Fonds A', mtBrut: 300.5, nbParts: 30.05 },
  ]);
});

test('what contracts pay as an annuity, or at once too, is not counted with what is free at retirement', () => {
  const poche = (naturePoche: string, montant: number) => ({
    isContrat: true,
    typeDispositif: 'ART 83',
    flagDeployePacte: true,
    naturePoche,
    positionsSalarieFondsDto: [fonds('A', ['2100-01-01T00:00:00Z', montant])],
  });
  const contrat = { listeDispositifsDto: [poche('CO', 5), poche('VVDF', 6)] } as unknown as Carte;
  expect(getDisponibilites([contrat, carte(fonds('A', ['2100-01-01T00:00:00Z', 7]))])).toMatchObject([
    { quand: 'retraite', total: 7 },
    { quand: 'capital', total: 6 },
    { quand: 'rente', total: 5 },
  ]);
});

test('of available money a part may be closed to withdrawals', () => {
  const [ouvert, ferme] = [fonds('A', [undefined, 100]), fonds('B', [undefined, 10], ['2100-01-01T00:00:00Z', 7])];
  for (const echeance of ferme.positionSalarieFondsEchDto) echeance.nbPartsBloqueRachat = echeance.nbParts / 2;
  // By its day, the other may be open again.
  expect(getDisponibilites([carte(ouvert, ferme)]).map(getDispoFerme)).toEqual([5, 0]);
});

test('nothing held, nothing to show', () => expect(getDisponibilites([carte(fonds('A', [undefined, 0]))])).toEqual([]));

test('money without due dates is counted, and free only where that is known', () => {
  const sansDates = { ...fonds('A'), mtBrut: 100, mtBrutDispo: 40, nbParts: 10 } as unknown as ReturnType<typeof fonds>;
  expect(getDisponibilites([carte(sansDates, fonds('B', ['2100-01-01T00:00:00Z', 7]))])).toMatchObject([
    { quand: 'maintenant', total: 40, fonds: [{ nbParts: 4 }] },
    { quand: 'retraite', total: 7 },
    { quand: 'inconnu', total: 60, fonds: [{ nbParts: 6 }] },
  ]);
});

test('a date that can not be read, and dates that tell less than is held, are not known', () => {
  const [illisible, partiel] = [fonds('A', ['32/13/2027', 10]), fonds('B', ['2100-01-01T00:00:00Z', 7])];
  const tenu = { ...partiel, mtBrut: 9, nbParts: 0.9 } as unknown as typeof partiel;
  expect(getDisponibilites([carte(illisible, tenu)])).toMatchObject([
    { quand: 'retraite', total: 7 },
    { quand: 'inconnu', total: 12, fonds: [{ mtBrut: 10 }, { mtBrut: 2, nbParts: 0.2 }] },
  ]);
});
