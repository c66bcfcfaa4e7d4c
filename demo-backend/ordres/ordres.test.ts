import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { avoir, montantOf, somme, toDispositif, valeurOf } from '../argent/portefeuille.ts';
import { jour, joursOuvresApres, setAvance } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';
import { SAVERS } from '../savers/index.ts';
import { pee, perCol } from '../savers/plans.ts';
import { attendre, passer } from '../vie.testing.ts';
import { annuler, avecVendu, avoirsLibres, essayer, Ordre } from './ordres.ts';

/** What January adds has tests of its own. */
vi.mock('./fin-annee.ts', async (load) => ({ ...(await load<object>()), arreterComptes: () => undefined }));

const SEUIL = { seuil: 2, sensPlancher: true, idInstrumentDeclenchement: 'VPP-109', type: 'VPP' };
const D1 = '2090-01-01';
const D2 = '2091-01-01';

afterEach(() => setAvance(0));

let saver: Saver;
beforeEach(() => {
  saver = {
    ...structuredClone(SAVERS['12345678']),
    plans: [
      pee('501', [avoir('109', 100), avoir('109', 75, D1), avoir('109', 600, D2)], { idDispositif: 'PEE' }),
      perCol('501', [], { idDispositif: 'PER' }),
    ],
  };
});
const held = (id: string) =>
  saver.plans
    .find(({ idDispositif }) => idDispositif === id)!
    .avoirs.map(({ idFonds, nbParts, echeance }) => [idFonds, nbParts, echeance]);
const vente = (nbParts: number) => ({ idDispositif: 'PEE', idFonds: '109', nbParts });

function switcher(vers: string, options = {}): Operation {
  const ordre = new Ordre(saver);
  const echeances = [
    { dateEcheance: `${D1}T00:00:00.000+0100`, nbParts: 50 },
    { dateEcheance: `${D2}T00:00:00.000+0100`, nbParts: 400 },
  ];
  for (const vendu of ordre.vendre({ ...vente(450), echeances })) {
    ordre.acheter({ idDispositif: vers, idFonds: '101', montant: vendu.montant }, vendu);
  }
  return ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' }, options);
}

test('a switch keeps the due dates, and its operation tells what was sold and bought', () => {
  const before = held('PEE');
  const operation = switcher('PEE');
  const { montantBrut, statut, instructions } = operation;
  expect([montantBrut, statut, held('PEE')]).toEqual([450, 'FIN_SAISIE', before]);
  expect(
    instructions!.map((i) => [i.indicateurArbitrage, i.idFonds, i.montantNet, i.dateEcheance?.slice(0, 10)]),
  ).toEqual([
    ['Source', '109', 50, D1],
    ['Source', '109', 400, D2],
    ['Cible', '101', 450, undefined],
  ]);
  attendre(saver, operation, 'CPTA');
  const { vlReel = 0, nombreDeParts } = operation.instructions![2];
  expect(held('PEE')).toEqual([
    ['109', 100, undefined],
    ['109', 25, D1],
    ['109', 200, D2],
    ['101', expect.closeTo(50 / vlReel, 4), D1],
    ['101', expect.closeTo(400 / vlReel, 4), D2],
  ]);
  expect(nombreDeParts).toBeCloseTo(450 / vlReel, 3);
});

test('where no due date is named, all give in proportion', () => {
  const vendus = new Ordre(saver).vendre(vente(155.01));
  expect(vendus.map(({ nbParts, echeance }) => [nbParts, echeance])).toEqual([
    [-20, undefined],
    [-15, D1],
    [-120.01, D2],
  ]);
});

test('an order holds back what it sells; cancelling frees it, with its dates', () => {
  const before = held('PEE');
  const operation = switcher('PER');
  expect(toDispositif(saver.plans[0]).mtBrut).toBe(775);
  expect(avoirsLibres(saver, 'PEE').map(({ nbParts }) => nbParts)).toEqual([100, 25, 200]);
  expect(() => new Ordre(saver).vendre(vente(325.01))).toThrow();
  annuler(saver, operation);
  expect(avoirsLibres(saver, 'PEE').map(({ nbParts }) => nbParts)).toEqual([100, 75, 600]);
  expect([held('PEE'), held('PER')]).toEqual([before, []]);
  expect(() => annuler(saver, operation)).toThrow();
});

test('a retirement plan locks until retirement, and nothing is taken back once its price day has come', () => {
  const operation = switcher('PER');
  attendre(saver, operation, 'VALIDE');
  expect(() => annuler(saver, operation)).toThrow();
  expect(held('PER')).toEqual([]);
  attendre(saver, operation, 'CPTA');
  expect(held('PER').map(([idFonds, , echeance]) => [idFonds, echeance])).toEqual([['101', '2100-01-01']]);
  expect(toDispositif(saver.plans[0]).mtBrut).toBe(325);
});

test('savings that move to another kind of plan keep their due dates, but for retirement', () => {
  saver.plans.push(pee('501', [], { idDispositif: 'TITRES', codeRegroupement: 'HES', typeDispositif: 'TITRES' }));
  attendre(saver, switcher('TITRES'), 'CPTA');
  expect(held('TITRES').map(([, , echeance]) => echeance)).toEqual([D1, D2]);
});

test.each([
  ['is reached', 1, 'CPTA', 325],
  ['does not come', 2, 'ANNULE', 775],
] as const)('an order whose price %s', (_, seuil, statut, reste) => {
  const operation = switcher('PER', { seuil: { ...SEUIL, seuil } });
  // It leaves at once where the last price is good enough.
  expect(operation.instructions![0].dateVlExecution?.slice(0, 10)).toBe(
    statut === 'CPTA' ? joursOuvresApres(jour(), 1) : undefined,
  );
  attendre(saver, operation, statut);
  expect(toDispositif(saver.plans[0]).mtBrut).toBe(reste);
  // It was not cancelled, but has lapsed.
  expect(operation.instructions!.map((instruction) => instruction.statut)).not.toContain('ANNULE');
});

test.each([
  ['locked', 'INDISPO', 'FIN_SAISIE'],
  ['available', 'DISPO', 'CPTA'],
] as const)('%s money whose price has come is still checked before it is paid', (_, typeAvoirs, statut) => {
  saver.demandes = [{ id: 'D', statut: 'INIT', activites: [] }];
  const ordre = new Ordre(saver);
  ordre.vendre({ ...vente(50), avoirs: typeAvoirs });
  const operation = ordre.enregistrer(
    { type: 'RACH_AE', codeLibelleComm: 'RACH', typeAvoirs },
    { seuil: { ...SEUIL, seuil: 1 } },
  );
  operation.idDS = 'D';
  passer(saver, 20);
  expect([operation.statut, saver.demandes.length]).toEqual([statut, 1]);
});

test.each([
  ['more than is held', vente(775.01)],
  ['nothing', vente(0)],
  ['due dates that do not add up', { ...vente(60), echeances: [{ dateEcheance: D1, nbParts: 50 }] }],
  ['more than a due date has', { ...vente(80), echeances: [{ dateEcheance: D1, nbParts: 80 }] }],
  ['more than is available', { ...vente(101), avoirs: 'DISPO' as const }],
])('refuses %s, and leaves no trace', (_, wanted) => {
  const before = structuredClone(saver);
  expect(() => essayer(saver, (brouillon) => new Ordre(brouillon).vendre(wanted))).toThrow();
  expect(saver).toEqual(before);
});

test('a piloted plan shares new money out as it is invested, to the cent', () => {
  const piloted = perCol('501', [avoir('107', 100, '2100-01-01'), avoir('108', 200, '2100-01-01')], {
    idDispositif: 'PILOTE',
    modeGestionDispositif: 'PILOTE',
  });
  saver.plans.push(piloted);
  const ordre = new Ordre(saver);
  ordre.acheter({ idDispositif: 'PILOTE', idFonds: '107', montant: 100.01 });
  expect(ordre.mouvements.map(({ idFonds, montant }) => [idFonds, montant])).toEqual([
    ['107', 33.34],
    ['108', 66.67],
  ]);
  expect(() => ordre.acheter({ idDispositif: 'PEE', idFonds: '106', montant: 100 })).toThrow();
});

test('all that moves adds up on each day, whatever the prices do', () => {
  saver.plans[0].avoirs.push(avoir('104', 5000), avoir('106', 300));
  const ordre = new Ordre(saver);
  const vendus = [
    ...ordre.vendre({ idDispositif: 'PEE', idFonds: '104', nbParts: 12.3456 }),
    ...ordre.vendre(vente(333.33)),
  ];
  ordre.replacer('PEE', vendus, { 101: 1, 103: 1, 105: 1 });
  const operation = ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' });
  for (let jours = 0; jours < 12; jours++) {
    passer(saver);
    const total = (sens: string) =>
      somme(operation.instructions!.map((ligne) => (ligne.indicateurArbitrage === sens ? (ligne.montantNet ?? 0) : 0)));
    expect(total('Cible')).toBe(total('Source'));
  }
  expect(operation.statut).toBe('CPTA');
  expect(operation.montantBrut).not.toBe(somme(vendus.map(montantOf)));
});

test('the past of a plan holds what is sold already, also while another fund waits for its price', () => {
  const [plan] = saver.plans;
  plan.avoirs = [avoir('109', 6000), avoir('106', 4000)];
  const ordre = new Ordre(saver);
  const vendus = plan.avoirs.flatMap(({ idFonds, nbParts }) => ordre.vendre({ idDispositif: 'PEE', idFonds, nbParts }));
  ordre.replacer('PEE', vendus, { 101: 1 });
  const operation = ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' });
  const tenus: number[] = [];
  while (operation.statut !== 'CPTA') {
    tenus.push(valeurOf(plan.avoirs));
    const { avoirs } = avecVendu(saver, plan);
    expect(valeurOf(avoirs) / 10_000).toBeCloseTo(1, 1);
    // Nothing is bought yet.
    expect(avoirs.map(({ idFonds }) => idFonds)).not.toContain('101');
    passer(saver);
  }
  expect(tenus).toContain(0);
});
