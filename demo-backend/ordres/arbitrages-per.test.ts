import { beforeEach, expect, test, vi } from 'vitest';
import type { OrdreArbitragePer } from '../../src/app/core/arbitrage-per/arbitrage-per.model.ts';
import { avoir, montantOf, somme } from '../argent/portefeuille.ts';
import { setAvance } from '../commun/jours.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { SAVERS } from '../savers/index.ts';
import { contratRetraite } from '../savers/plans.ts';
import { conclure, passer } from '../vie.testing.ts';
import { arbitrerPer, getGrille, getStocks } from './arbitrages-per.ts';
import { initier, verserPer } from './versements-per.ts';

/** What January adds has tests of its own. */
vi.mock('./fin-annee.ts', async (load) => ({ ...(await load<object>()), arreterComptes: () => undefined }));

const contrat = { id: '7', affilie: 'A' };
let saver: Saver;
let plan: Plan;
beforeEach(() => {
  plan = contratRetraite('501', [avoir('109', 3000, '2090-01-01'), avoir('109', 2000, '2091-01-01')], {
    idDispositif: '1',
    idContratPER: contrat.id,
    numeroAffilieRetraite: contrat.affilie,
  });
  saver = { ...structuredClone(SAVERS['12345678']), plans: [plan], operationsPer: [] };
});

const lignes = (parts: Record<string, number>) => ({
  supports: Object.entries(parts).map(([codeSupport, pourcentageSupport]) => ({
    codeSupport,
    partMontantSupport: '' as const,
    pourcentageSupport,
  })),
});
const demande = (
  vendus: Record<string, number>,
  achetes: Record<string, number>,
  reste: Partial<OrdreArbitragePer>,
): OrdreArbitragePer => ({
  codeCompartiment: 'C1',
  codeInvestissement: 'LS',
  ...reste,
  listeSupportDesinvestissement: lignes(vendus),
  listeSupportInvestissement: lignes(achetes),
});
const tenus = () =>
  Object.fromEntries(
    getStocks(plan).map(({ codeSupport }) => [
      codeSupport,
      Math.round(somme(plan.avoirs.filter((a) => `S${a.idFonds}` === codeSupport).map(montantOf))),
    ]),
  );

test.each([
  ['part of one support', { S109: 40 }, { S101: 60, S105: 40 }, 'ARB', { S109: 3000, S101: 1200, S105: 800 }],
  ['the whole compartment', {}, { S101: 25, S105: 75 }, 'GES', { S101: 1250, S105: 3750 }],
  ['only later payments', {}, { S101: 25, S105: 75 }, 'PAR', { S109: 5000 }],
] as const)('%s moves', (_, vendus, achetes, codeTypeArbitrage, expected) => {
  arbitrerPer(saver, contrat, demande(vendus, achetes, { codeTypeArbitrage }));
  conclure(saver);
  expect(tenus()).toEqual(expected);
  expect(new Set(plan.avoirs.map(({ echeance }) => echeance))).toEqual(new Set(['2090-01-01', '2091-01-01']));
});

test.each([
  ['GES', { S101: 25, S105: 75 }, { 101: 24.5, 105: 73.5 }],
  ['PAR', { S101: 100 }, { 101: 98 }],
] as const)('%s holds for a payment that is asked for already, on the day that was told', (type, achetes, places) => {
  const versement = { montantVersement: 100, codeTypeVersement: 'VVL', typeReglement: 'PRELEV' } as const;
  saver.mandatPer = { iban: 'FR76', bic: '', rum: '1', libelleStatutMandat: '', codeStatutMandat: 'ACT' };
  verserPer(saver, { contrat: '7', affilie: 'A' }, versement, {});
  const ordreOf = () => saver.ordres![saver.operationsPer!.at(-1)!.versement!.referenceOperation];
  const [{ execution: prix }] = ordreOf().mouvements;
  arbitrerPer(saver, contrat, demande({}, achetes, { codeTypeArbitrage: type }));
  const { mouvements } = ordreOf();
  expect(Object.fromEntries(mouvements.map(({ idFonds, montant }) => [idFonds, montant]))).toEqual(places);
  expect(new Set(mouvements.map(({ execution }) => execution))).toEqual(new Set([prix]));
  const { supports = [] } = saver.operationsPer!.at(-1)!.repartitionVersement!.listeSupport!;
  expect(supports.map(({ montantNetSupport }) => montantNetSupport)).toEqual(Object.values(places));
});

test('what a switch has sold is what it tells to place, also before it is placed', () => {
  plan.avoirs = [avoir('101', 5000, '2090-01-01')];
  arbitrerPer(saver, contrat, demande({}, { S105: 100 }, { codeTypeArbitrage: 'GES' }));
  const placements = new Set<number>();
  for (let jours = 0; jours < 9; jours++) {
    const { listeSupportDesinvestissement: vendus, listeSupportInvestissement: places } =
      saver.operationsPer![0].arbitrage!;
    const [vendu, place] = [vendus, places].map((liste) =>
      somme(liste!.supports.map(({ montantSupport = 0 }) => montantSupport)),
    );
    expect(place).toBe(vendu);
    placements.add(place);
    passer(saver);
  }
  setAvance(0);
  expect(placements.size).toBeGreaterThan(1);
});

test('a share of next to nothing sells its smallest part', () => {
  plan.avoirs = [{ idFonds: '101', nbParts: 0.0001, echeance: '2090-01-01' }];
  arbitrerPer(saver, contrat, demande({ S101: 25 }, { S105: 100 }, { codeTypeArbitrage: 'ARB' }));
  expect(saver.operationsPer![0].arbitrage!.listeSupportDesinvestissement!.supports[0].nbPartsSupport).toBe(0.0001);
});

test.each([
  ['once it is done', 5],
  ['while it is under way', 0],
])('later payments follow the new split, %s', (_, jours) => {
  arbitrerPer(saver, contrat, demande({}, { S105: 100 }, { codeTypeArbitrage: 'PAR' }));
  passer(saver, jours);
  setAvance(0);
  const ou = { contrat: contrat.id, affilie: contrat.affilie };
  expect(initier(saver, ou).listeSupport?.supports).toMatchObject([{ idFonds: '105', pourcentageSupport: 100 }]);
  saver.mandatPer = { iban: 'I', bic: 'B', libelleStatutMandat: '', codeStatutMandat: 'ACT', rum: '' };
  verserPer(saver, ou, { codeTypeVersement: 'VVL', montantVersement: 1000, typeReglement: 'PRELEV' }, {});
  conclure(saver);
  expect(tenus()).toEqual({ S109: 5000, S105: 980 });
});

test('a grid places all, and none can start while it runs', () => {
  arbitrerPer(saver, contrat, demande({}, {}, { codeInvestissement: 'DR', codeProfilInvestissement: 'D' }));
  expect(() => arbitrerPer(saver, contrat, demande({}, { S101: 100 }, { codeTypeArbitrage: 'GES' }))).toThrow(
    'déjà en cours',
  );
  conclure(saver);
  expect(somme(Object.values(tenus()))).toBe(5000);
  expect(Object.keys(tenus()).length).toBeGreaterThan(1);
});

test.each([
  ['makes no whole', { S109: 40 }, { S101: 60 }, { codeTypeArbitrage: 'ARB' }],
  ['sells two supports', { S109: 40, S101: 10 }, { S105: 100 }, { codeTypeArbitrage: 'ARB' }],
  ['buys what it sells', { S109: 40 }, { S109: 100 }, { codeTypeArbitrage: 'ARB' }],
  ['sells more than is there', { S109: 140 }, { S101: 100 }, { codeTypeArbitrage: 'ARB' }],
  ['chooses funds that a grid decides', {}, { S101: 100 }, { codeInvestissement: 'GE', codeProfilInvestissement: 'E' }],
] as const)('an order that %s is refused', (_, vendus, achetes, reste) => {
  expect(() => arbitrerPer(saver, contrat, demande(vendus as Record<string, number>, achetes, reste))).toThrow();
  expect(tenus()).toEqual({ S109: 5000 });
});

test('the target date of a contract stays the same, whatever the year', () => {
  const dates = [0, 400].map((avance) => {
    setAvance(avance);
    return getGrille('DR', 'E')!.dateHorizon;
  });
  setAvance(0);
  expect(dates[1]).toBe(dates[0]);
});
