import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LigneAbondement, VersementPropose } from '../../src/app/core/versement/abondement.model.ts';
import { setAvance } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';
import { repondreBulletin } from '../lettres/reponses-bulletins.ts';
import { annuler, operationOf } from '../ordres/ordres.ts';
import { verser } from '../ordres/versements.ts';
import { createServer } from '../server.ts';
import { attendre } from '../vie.testing.ts';

// The savers' letters begin on that day too.
vi.hoisted(() => vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-03-10T09:00:00Z') }));

const LEO = '92345678';
let saver: Saver;
let call: <T>(url: string, payload?: object) => Promise<T>;
beforeEach(async () => {
  const { app, demo } = await createServer();
  saver = demo.savers.get(LEO)!;
  saver.abondement = { percu: 0, restant: 1000 };
  call = async (url, payload) => {
    const headers = { 'x-quor-authorization': demo.openSession(LEO).token };
    const answer = await app.inject({ method: payload ? 'POST' : 'GET', url, headers, payload });
    return answer.json();
  };
});
afterEach(() => setAvance(0));

function payer(valeur: number) {
  const { id } = saver.individu;
  const instructions = [{ idDispositif: '8201', idFonds: '101', valeur }];
  const commun = { idInd: id, idUser: id, idEnt: '501', valType: 'montant', typeReglement: 'PRELEV' } as const;
  return operationOf(saver, verser(saver, { ...commun, montant: valeur, instructions }, false).idOpeInd);
}

test.each([
  { payes: [500, 1000], annule: 0, entier: 500, suivants: [500], ajouts: [500] },
  { payes: [500, 1000], annule: 1, entier: 1000, suivants: [500], ajouts: [250] },
  // Nothing was left for the second one, which counts all the same.
  { payes: [1500, 500], annule: 0, entier: 1500, suivants: [600, 600], ajouts: [550, 450] },
])('one of $payes is cancelled: $suivants earn $ajouts', async ({ payes, annule, entier, suivants, ajouts }) => {
  annuler(saver, payes.map(payer)[annule]);
  const { restant } = saver.abondement!;
  const { versement } = await call<{ versement: VersementPropose[] }>('/api/abondement/optimisationVersement/501', {
    oav: 'VV',
  });
  expect(versement).toMatchObject([{ mtVersement: entier, mtAbondement: restant }]);
  expect(suivants.map((montant) => payer(montant).montantBrutAbondement)).toEqual(ajouts);
});

test('what was added is told by what has earned it', async () => {
  const instructions = [{ idDispositif: '8201', idFonds: '101', valeur: 400 }];
  const reglement = { type: 'VIROUT', montant: 600 } as const;
  repondreBulletin(saver, 'L-INT', { reglement, instructions });
  payer(200);
  const lire = async () => {
    const { instructionsAbondement: lignes } = await call<{ instructionsAbondement: LigneAbondement[] }>(
      '/api/individu/abondement/501/details',
    );
    return lignes.map(({ oav, montantBrut }) => [oav, montantBrut]);
  };
  expect(await lire()).toEqual([]);
  attendre(saver, { idOpeInd: 'L-INT' }, 'CPTA');
  expect(await lire()).toEqual([
    ['VV', 150],
    ['INT', 400],
  ]);
});

test('days that the employer has added count among what it has paid this year', async () => {
  const ligne = { idDispositif: '8202', idFonds: '107', valeur: 100 };
  repondreBulletin(saver, 'L-CET', {
    valType: 'pourcentage',
    instructions: [ligne, { ...ligne, origineAvoirs: 'ABD' }],
    nombreJours: 5,
    nombreJoursAbd: 1.25,
  });
  attendre(saver, { idOpeInd: 'L-CET' }, 'CPTA');
  const { instructionsAbondement: lignes } = await call<{ instructionsAbondement: LigneAbondement[] }>(
    '/api/individu/abondement/501/details',
  );
  expect(lignes.map(({ cadre }) => cadre)).toEqual(['CET', 'CET']);
  expect(lignes.reduce((total, { montantNet }) => total + montantNet, 0)).toBe(225);
});

test('what was added is told of the plan that got it', async () => {
  const [pee] = saver.plans;
  saver.plans.unshift({ ...pee, idDispositif: 'AUTRE', codeDispositifMetier: 'PEEGROUPE501', avoirs: [] });
  attendre(saver, payer(200), 'CPTA');
  const { instructionsAbondement } = await call<{ instructionsAbondement: LigneAbondement[] }>(
    '/api/individu/abondement/501/details',
  );
  expect(instructionsAbondement).toMatchObject([{ idDispositif: pee.idDispositif, oav: 'VV', montantBrut: 200 }]);
});
