import { afterEach, expect, test, vi } from 'vitest';
import type { Dispositif, PositionFonds } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { ATTENTE, hasPrixFixe, prixDu } from '../argent/fonds.ts';
import { avoir, somme, verseOf } from '../argent/portefeuille.ts';
import { jour, jourReel, setAvance, veille } from '../commun/jours.ts';
import type { Plan } from '../commun/saver.ts';
import { passee } from '../savers/genres.ts';
import { SAVERS } from '../savers/index.ts';
import { pee } from '../savers/plans.ts';
import { createServer } from '../server.ts';
import { Ordre } from './ordres.ts';
import { avecVersements } from './passe.ts';

/** What January adds has tests of its own. */
vi.mock('./fin-annee.ts', async (load) => ({ ...(await load<object>()), arreterComptes: () => undefined }));

const ODILE = '81234567';

afterEach(() => setAvance(0));

/** Takes out all that a saver has, after some days, and lets others pass. */
async function vivre(changes: Partial<Plan>, avant: number, apres: number, details: Partial<Operation> = {}) {
  const { app, demo } = await createServer();
  const saver = demo.savers.get(ODILE)!;
  demo.savers = new Map([[ODILE, saver]]);
  const passer = (jours: number) => Array.from({ length: jours }, () => demo.avancer());
  Object.assign(saver.plans[0], changes);
  passer(avant);
  const [{ idDispositif, avoirs }] = saver.plans;
  const ordre = new Ordre(saver);
  for (const { idFonds, nbParts } of [...avoirs]) ordre.vendre({ idDispositif, idFonds, nbParts });
  ordre.enregistrer({ type: 'RACH_AE', codeLibelleComm: 'RACH', ...details });
  passer(apres);
  const headers = { 'x-quor-authorization': demo.openSession(ODILE).token };
  const lire = async (url: string) => (await app.inject({ url, headers })).json();
  return { saver, lire };
}

test('the curve of a plan tells what was held, also once it is empty', async () => {
  const { saver, lire } = await vivre({}, 70, 70);
  expect(saver.plans[0].avoirs).toEqual([]);
  const { listegrapheHistoriqueMvDetailDto: points } = await lire(
    '/api/individu/dispositifs/historique?ids=8801&duree=24',
  );
  const montants: number[] = points.map(({ montant }: { montant: number }) => montant);
  // Less long before the demo began, then its gains of a year, then nothing.
  expect(montants[0]).toBeGreaterThan(3000);
  expect(montants[0]).toBeLessThan(5000);
  // Money in euros never falls by itself.
  expect(montants.slice(0, -3)).toEqual([...montants.slice(0, -3)].sort((a, b) => a - b));
  expect(montants.at(-15)).toBeGreaterThan(4874);
  expect(montants.slice(-6, -3)).toEqual(Array(3).fill(5000));
  // It fell in the month in which it was sold: each has its first day, this one too.
  expect(montants.slice(-3)).toEqual([0, 0, 0]);
  const { listPositionsSalarieDispositifsDto: plans } = await lire(`/api/individu/dispositifs?date=${jour(-100)}`);
  expect(plans[0].mtBrut).toBe(5000);
});

/** The funds of a plan, now and earlier. */
async function ouvrir(login = '12345678', id = '9102') {
  const { app, demo } = await createServer();
  const lire = async (date = ''): Promise<PositionFonds[]> => {
    const headers = { 'x-quor-authorization': demo.openSession(login).token };
    const answer = await app.inject({ url: `/api/individu/dispositifs?date=${date}`, headers });
    const { listPositionsSalarieDispositifsDto: plans }: { listPositionsSalarieDispositifsDto: Dispositif[] } =
      answer.json();
    return plans.find(({ idDispositif }) => idDispositif === id)!.positionsSalarieFondsDto;
  };
  return { demo, lire };
}

test('in the year before the demo began prices have brought what is told as gain, on the parts that are held', async () => {
  const { lire } = await ouvrir();
  const [tenus, alors] = [await lire(), await lire(jour(-365))];
  for (const [i, { mtBrut, mtPMV, nbParts }] of tenus.entries()) {
    expect(mtPMV).toBeGreaterThan(10);
    expect(mtBrut - alors[i].mtBrut).toBeCloseTo(mtPMV!, 0);
    expect(alors[i].mtPMV).toBeCloseTo(0, 0);
    expect(alors[i].nbParts).toBeCloseTo(nbParts, 2);
  }
});

test('an earlier day has no price that is not known yet', async () => {
  const { demo, lire } = await ouvrir();
  const getPrix = async (date?: string) => (await lire(date)).map(({ dtVl }) => dtVl);
  // Among them a Saturday: the price of Friday is known on Monday.
  for (let i = 0; i < 7; i++) {
    demo.avancer();
    expect(await getPrix(jour(-1))).toEqual(await getPrix());
  }
});

test.each(['12345678', '83456712', '23456781'])(
  '%s: what the journal tells as paid in raises its plan on that day, and is no gain',
  async (login) => {
    const { operations = [], operationsPer = [] } = SAVERS[login];
    const places = operations
      .filter(({ type, statut }) => type === 'SOUS' && statut === 'CPTA')
      .flatMap(({ instructions = [] }) => instructions)
      .map(({ idDispositif, dateVlReel, montantNet }) => [idDispositif, dateVlReel, montantNet] as const);
    const cotises = operationsPer
      .filter(({ versement }) => versement?.codeStatutDemande === 'CPTA')
      .map(
        ({ idDispositif, versement }) =>
          [idDispositif, versement?.dateDemandeVersement, versement?.montantVersementNet] as const,
      );
    const recents = [...places, ...cotises].filter(([, date = '']) => date > jour(-360));
    expect(recents).not.toEqual([]);
    for (const [id, date = ''] of recents) {
      const { lire } = await ouvrir(login, id);
      const [apres, avant] = [date.slice(0, 10), veille(date.slice(0, 10))];
      const [[valeur, gain], [valeurAvant, gainAvant]] = await Promise.all(
        [apres, avant].map(async (un) => {
          const fonds = await lire(un);
          return [somme(fonds.map(({ mtBrut }) => mtBrut)), somme(fonds.map(({ mtPMV = 0 }) => mtPMV))];
        }),
      );
      const memes = recents.filter((autre) => autre[0] === id && autre[1] === date);
      expect(valeur - gain - (valeurAvant - gainAvant)).toBeCloseTo(somme(memes.map(([, , montant]) => montant)), 0);
      expect(Math.abs(gain - gainAvant)).toBeLessThan(valeur / 500);
    }
  },
);

test('payments into two funds of a plan are no gain of either', () => {
  const operations = ['101', '104'].map((idFonds, i) =>
    passee(idFonds, jour(-30 - 30 * i), ['SOUS'], { lignes: [{ idDispositif: 'P', idFonds, montantNet: 500 }] }),
  );
  const plans = [pee('501', [avoir('101', 500), avoir('104', 500)], { idDispositif: 'P' })];
  const [plan] = avecVersements({ ...SAVERS['12345678'], operations, plans }).plans;
  expect(plan.avoirs.map(verseOf)).toEqual([500, 500]);
});

const enEuros = Object.entries(SAVERS).flatMap(([login, { plans }]) => {
  const siens = plans.filter(({ avoirs }) => avoirs.some(({ idFonds }) => hasPrixFixe(idFonds)));
  return siens.length ? [{ login, ids: siens.map(({ idDispositif }) => idDispositif) }] : [];
});
test.each(enEuros)(
  '$login: the chart of money in euros rises by what was paid in, and what is told as gain',
  async ({ login, ids }) => {
    const { app, demo } = await createServer();
    const headers = { 'x-quor-authorization': demo.openSession(login).token };
    const lire = async (url: string) => (await app.inject({ url: `/api/individu/dispositifs${url}`, headers })).json();
    const { listPositionsSalarieDispositifsDto: plans } = await lire('');
    const positions: PositionFonds[] = plans
      .filter(({ idDispositif }: Plan) => ids.includes(idDispositif))
      .flatMap((plan: Dispositif) => plan.positionsSalarieFondsDto);
    const valeur = somme(positions.map(({ mtBrut }) => mtBrut));
    const gain = somme(positions.map(({ mtPMV = 0 }) => mtPMV));
    const { listegrapheHistoriqueMvDetailDto: points } = await lire(`/historique?ids=${ids.join()}&duree=12`);
    expect(points.at(-1).montant).toBe(valeur);
    expect(gain).toBeGreaterThan(50);
    const versements = (SAVERS[login].operationsPer ?? []).flatMap(({ versement }) => versement ?? []);
    const verses = versements.filter((un) => un.codeStatutDemande === 'CPTA' && un.dateDemandeVersement > jour(-365));
    const verse = somme(verses.map(({ montantVersementBrut }) => montantVersementBrut));
    expect(points[0].montant).toBeCloseTo(valeur - gain - verse, 0);
  },
);

test('a plan on an earlier day has the prices of that day, and the parts that were held', async () => {
  const { demo, lire } = await ouvrir();
  const tenus = await lire();
  for (let i = 0; i < 30; i++) demo.avancer();
  const date = jour(-9);
  const alors = await lire(date);
  expect(alors.map(({ idFonds }) => idFonds)).toEqual(tenus.map(({ idFonds }) => idFonds));
  for (const [i, { idFonds, nbParts, vl, dtVl, mtBrut }] of alors.entries()) {
    const prix = dtVl.slice(0, 10);
    expect(prix <= date && prix > jour(-20)).toBe(true);
    expect(vl).toBe(prixDu(idFonds, prix));
    expect(nbParts).toBeCloseTo(tenus[i].nbParts, 3);
    expect(mtBrut).toBeCloseTo(nbParts * vl, 1);
  }
});

test('what was sold, and had bought nothing yet, has no price on an earlier day', async () => {
  const { demo, lire } = await ouvrir('12345678', '9103');
  const ordre = new Ordre(demo.savers.get('12345678')!);
  const vendus = ordre.vendre({ idDispositif: '9103', idFonds: '102', nbParts: 10 });
  ordre.replacer('9103', vendus, { 105: 1 });
  ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' });
  const passes = Array.from({ length: 14 }, () => demo.avancer());
  const jours = await Promise.all(passes.map((_, i) => lire(jour(-1 - i))));
  const attentes = jours.flat().filter(({ idFonds }) => idFonds === ATTENTE.id);
  expect(attentes).not.toEqual([]);
  for (const attente of attentes) {
    expect(attente).toMatchObject({ nbParts: 0, vl: 0, performanceDtoList: [] });
    expect(attente.mtBrut).toBeGreaterThan(300);
  }
});

test.each<[Partial<Plan>, string[], Partial<Operation>?]>([
  [{}, ['RELEVE_ANNUEL']],
  [{ naturePoche: 'VVDF' }, ['IFU', 'RELEVE_ANNUEL']],
  // What was available before an accident of life is taxed all the same.
  [{ naturePoche: 'VVDF' }, ['IFU', 'RELEVE_ANNUEL'], { codeMotifDeblocage: 'INVALIDITE', typeAvoirs: 'DISPO' }],
  [{ dateRente: '2020-01-01' }, ['IFU', 'RELEVE_ANNUEL']],
])('each year has its statements, one of each: %j', async (changes, attendus, details) => {
  const { saver } = await vivre(changes, 0, 400, details);
  const releves = (saver.evenements ?? [])
    .filter(({ codeProduit }) => codeProduit.includes('ARCHIVE'))
    .map(({ creDate, data }) => `${creDate.slice(0, 4)} ${JSON.parse(data!).EDI_TYPE_RELEVE}`);
  expect(releves).toEqual([...new Set(releves)]);
  const nouveaux = releves.filter((releve) => !releve.startsWith(jourReel().slice(0, 4)));
  expect([...new Set(nouveaux.map((releve) => releve.slice(5)))].sort()).toEqual(attendus);
});
