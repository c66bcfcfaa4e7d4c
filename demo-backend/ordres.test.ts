import { beforeEach, expect, test } from 'vitest';
import type { Operation } from '../src/app/core/operation/operation.model.ts';
import { annuler, avancer, avoirsLibres, essayer, Ordre } from './ordres.ts';
import { avoir, toDispositif } from './portefeuille.ts';
import { pee, perCol } from './savers/plans.ts';
import { SAVERS } from './savers/index.ts';
import type { Saver } from './savers/saver.ts';

const SEUIL = { seuil: 2, sensPlancher: true, idInstrumentDeclenchement: 'VPP-109', type: 'VPP' };
const D1 = '2090-01-01';
const D2 = '2091-01-01';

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
  const { montantBrut, statut, instructions } = switcher('PEE');
  expect(held('PEE')).toEqual([
    ['109', 100, undefined],
    ['109', 25, D1],
    ['109', 200, D2],
    ['101', 2.0561, D1],
    ['101', 16.4487, D2],
  ]);
  expect([montantBrut, statut]).toEqual([450, 'FIN_SAISIE']);
  expect(
    instructions!.map((i) => [i.indicateurArbitrage, i.idFonds, i.montantNet, i.dateEcheance?.slice(0, 10)]),
  ).toEqual([
    ['Source', '109', 50, D1],
    ['Source', '109', 400, D2],
    ['Cible', '101', 450, undefined],
  ]);
});

test('where no due date is named, all give in proportion', () => {
  const vendus = new Ordre(saver).vendre(vente(155.01));
  expect(vendus.map(({ nbParts, echeance }) => [nbParts, echeance])).toEqual([
    [-20, undefined],
    [-15, D1],
    [-120.01, D2],
  ]);
});

test('a retirement plan locks until retirement; cancelling gives every part back with its date', () => {
  const before = held('PEE');
  const operation = switcher('PER');
  expect(held('PER')).toEqual([['101', 18.5048, '2100-01-01']]);
  annuler(saver, operation);
  expect([held('PEE'), held('PER')]).toEqual([before, []]);
  expect(() => annuler(saver, operation)).toThrow();
});

test('an order that waits for a price holds its parts back until it is booked', () => {
  const operation = switcher('PER', { seuil: SEUIL });
  expect(toDispositif(saver.plans[0]).mtBrut).toBe(775);
  expect(avoirsLibres(saver, 'PEE').map(({ nbParts }) => nbParts)).toEqual([100, 25, 200]);
  expect(() => new Ordre(saver).vendre(vente(325.01))).toThrow();
  avancer(saver, operation, 'CPTA');
  expect(held('PER')).toEqual([['101', 18.5048, '2100-01-01']]);
  expect(toDispositif(saver.plans[0]).mtBrut).toBe(325);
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

test('what was bought and sold again can no longer be cancelled', () => {
  const operation = switcher('PEE');
  new Ordre(saver).vendre({ idDispositif: 'PEE', idFonds: '101', nbParts: 18 });
  expect(() => essayer(saver, (brouillon) => annuler(brouillon, brouillon.operations![0]))).toThrow();
  expect(operation.statut).toBe('FIN_SAISIE');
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
