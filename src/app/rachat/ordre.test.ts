import { type Plan } from '@app/core/dispositifs';
import { expect, test } from 'vitest';
import { type CompteRachat, type FondsEligible } from '@app/core/rachat/rachat.model';
import { getSomme } from '@app/core/utils/money';
import {
  type CarteRachat,
  cleOf,
  getLignesAvoirs,
  getMaximumPlan,
  getMinimumFonds,
  getPlansRachat,
  limiter,
  type PlanRachat,
  reprendre,
} from './avoirs';
import { getDemandeSimulable, getLignesRachat, getOrdre, isPayeParEmployeur, toSeuilRachat } from './ordre';
import { type Preuve, type Retrait } from './reponses';
import { type ReponsesRachat } from './reponses';

type Avoir = [mtDispo: number, partsDispo: number, mtIndispo: number, partsIndispo: number];

const fonds = (idFonds: string, [mtBrutDispo, nbPartsDispo, mtBrutIndispo, nbPartsIndispo]: Avoir): FondsEligible => ({
  idFonds,
  libelleFonds: `Fonds ${idFonds}`,
  mtBrutDispo,
  mtBrutIndispo,
  nbPartsDispo,
  nbPartsIndispo,
});

const plan = (avoirs: Record<string, Avoir>, changes: Partial<PlanRachat> = {}) =>
  ({
    idDispositif: 'P',
    idEnt: '501',
    codeDispositifMetier: 'C',
    isPilote: false,
    fonds: Object.entries(avoirs).map(([id, avoir]) => fonds(id, avoir)),
    ...changes,
  }) as PlanRachat;

const retrait = (avoirs: Retrait['avoirs'], montants?: Retrait['montants'], sansDispo = false): Retrait => ({
  avoirs,
  choix: montants ? 'PARTIEL' : 'TOTAL',
  montants: montants ?? {},
  sansDispo,
  seuils: {},
});
const lignes = (p: PlanRachat, r: Retrait) =>
  getLignesRachat(p, r).map(({ idFonds, avoirs, montant, nbParts }) => [idFonds, avoirs, montant, nbParts]);

const CAS: ReponsesRachat = { depart: { parcours: 'TOTAL', idSousMotif: '12', date: '2026-11-03', idEnt: '' } };
const ordreOf = (
  plans: PlanRachat[],
  r: Retrait,
  reponses: ReponsesRachat = {},
  mode: CompteRachat = 'PRELEV',
  compte = 'FR76',
) => getOrdre({ reponses, cartes: [{ plans } as CarteRachat], retrait: r, mode, compte, disponible: 1500 });

const PILOTE = plan({ A: [1000, 90, 1000, 80.1234], B: [1700, 15.4321, 300, 2.7123] }, { isPilote: true });

test('a piloted plan gives in proportion to what it holds, what was locked first', () => {
  expect(lignes(PILOTE, retrait('INDISPO', { 'P/pilote': 1000 }))).toEqual([
    ['A', 'INDISPO', 500, 40.0617],
    ['B', 'DISPO', 200, 1.8155],
    ['B', 'INDISPO', 300, 2.7123],
  ]);
});

test('without what is available, a piloted plan gives at most what was locked', () => {
  expect(lignes(PILOTE, retrait('INDISPO', { 'P/pilote': 2000 }, true))).toEqual([
    ['A', 'INDISPO', 1000, 80.1234],
    ['B', 'INDISPO', 300, 2.7123],
  ]);
  expect(getMaximumPlan(PILOTE, 'INDISPO', true)).toBe(1300);
});

test('parts are rounded, and all is exactly all', () => {
  const simple = plan({ A: [1000, 12.3456, 0, 0] });
  expect(lignes(simple, retrait('DISPO', { 'P/A': 100 }))).toEqual([['A', 'DISPO', 100, 1.2346]]);
  expect(lignes(simple, retrait('DISPO', { 'P/A': 1000 }))).toEqual([['A', 'DISPO', 1000, 12.3456]]);
});

test.each([
  [[100_000, 10], 0.5],
  [[1000, 41.1218], 0.01],
  [[0.3, 0.00003], 0.3],
])('of %j, at least %d € sells a part', ([montant, nbParts], minimum) => {
  expect(getMinimumFonds(fonds('A', [montant, nbParts, 0, 0]), montant)).toBe(minimum);
});

test('a full withdrawal leaves the deducted payments where the saver asks for it', () => {
  const plans = [plan({ A: [10, 1, 20, 2] }), plan({ B: [30, 3, 0, 0] }, { idDispositif: 'Q', naturePoche: 'VVDF' })];
  const tout = retrait('INDISPO');
  const ordre = ordreOf(plans, tout);
  expect(ordre).toMatchObject({
    imposable: 30,
    demande: { type: 'TOTAL', instructions: [{}, {}, { idDispositif: 'Q' }] },
  });
  const sans = ordreOf(plans, { ...tout, choix: 'TOTAL-VVDF' });
  expect([sans.imposable, sans.demande.type, sans.demande.instructions.length]).toEqual([0, 'TOTAL_NON_IR', 2]);
  expect(ordreOf(plans, retrait('DISPO')).demande.instructions.map(({ montant }) => montant)).toEqual([10, 30]);
});

test.each<[Retrait['choix'], Retrait['avoirs'], string[]]>([
  ['TOTAL', 'DISPO', ['P/A DISPO 10', 'P/B DISPO 0.0001', 'Q/A DISPO 0.0001']],
  ['TOTAL', 'INDISPO', ['P/A DISPO 10', 'P/A INDISPO 0.0001', 'P/B DISPO 0.0001', 'Q/A DISPO 0.0001']],
  ['TOTAL-VVDF', 'DISPO', ['P/A DISPO 10', 'P/B DISPO 0.0001']],
  ['PARTIEL', 'INDISPO', ['P/A DISPO 10']],
])('%s of %s savings: parts that are worth less than a cent', (choix, avoirs, attendues) => {
  const plans = [
    plan({ A: [100, 10, 0, 0.0001], B: [0, 0.0001, 0, 0] }),
    plan({ A: [0, 0.0001, 0, 0] }, { idDispositif: 'Q', naturePoche: 'VVDF' }),
  ];
  const { instructions } = ordreOf(plans, { ...retrait(avoirs, { 'P/A': 100 }), choix }).demande;
  expect(instructions.map((une) => `${cleOf(une.idDispositif, une.idFonds)} ${une.avoirs} ${une.nbParts}`)).toEqual(
    attendues,
  );
});

test('parts that are worth less than a cent go with others, not alone', () => {
  const [riche, vide, infime] = ['R', 'V', 'I'].map((idDispositif, i) =>
    plan({ A: [i ? 0 : 100, [10, 0, 0.0001][i], 0, 0] }, { idDispositif }),
  );
  const offerts = (...dispositifs: PlanRachat[]) =>
    getPlansRachat({ mtBrutDispoTot: 0, mtBrutIndispoTot: 0, dispositifs }, [], 'DISPO').map((un) => un.idDispositif);
  const ailleurs = { ...infime, idEnt: '502' };
  expect([offerts(riche, vide, infime, ailleurs), offerts(vide, infime)]).toEqual([['R', 'I'], []]);
});

test.each([
  [['VVDF', 'VVNDF'], undefined, 'impot_montant'],
  [['VVNDF', 'ES'], undefined, 'gains'],
  [['ES', 'CO'], undefined, undefined],
  [['VVDF', 'VVNDF'], 'INVALIDITE', undefined],
])('of %j, released by %s, the income tax is told as %s', (poches, cas, impots) => {
  const plans = poches.map((naturePoche) => plan({ A: [0, 0, 20, 2] }, { idDispositif: naturePoche, naturePoche }));
  const cartes = [{ plans } as CarteRachat];
  const ordre = getOrdre({
    reponses: {},
    cartes,
    retrait: retrait('INDISPO'),
    cas,
    mode: 'PRELEV',
    compte: '',
    disponible: 0,
  });
  expect(ordre.impots?.split('.').at(-1)).toBe(impots);
});

test.each([
  ['as much as is available without the event', { M: 1500 }, false, { isSansBesoin: true, resteBloque: 1500 }],
  ['the same, of locked money alone', { B: 1500 }, true, { isSansBesoin: true, resteBloque: 500 }],
  ['more than is available', { M: 1500, B: 0.01 }, false, { isSansBesoin: false, resteBloque: 1499.99 }],
  ['all that the event frees', { M: 500, B: 1500 }, true, { isSansBesoin: false, resteBloque: 0 }],
  ['only what was available', { D: 300 }, false, { isSansBesoin: false, isDebloque: false, resteBloque: 2000 }],
])('whether an event that serves once is needed: for %s', (_, montants, sansDispo, attendu) => {
  const mixte = plan({ M: [1000, 10, 500, 5], B: [0, 0, 1500, 15], D: [500, 5, 0, 0] });
  const parCle = Object.fromEntries(Object.entries(montants).map(([id, montant]) => [cleOf('P', id), montant]));
  expect(ordreOf([mixte], retrait('INDISPO', parCle, sansDispo), CAS)).toMatchObject(attendu);
});

test.each([true, false, undefined])(
  'a price is waited for on the side that was read, from below: %s',
  (sensPlancher) => {
    const instrument = { id: 'I', type: 'VPP', sensPlancher };
    expect(toSeuilRachat({ instrument, seuil: 12 }).sensPlancher).toBe(!!sensPlancher);
  },
);

test('lines that wait for a price are simulated only when all do', () => {
  const seuil = { seuil: 12, sensPlancher: true, idInstrumentDeclenchement: 'I', type: 'VPP' };
  const attend = (...ids: string[]) => {
    const seuils = Object.fromEntries(ids.map((id) => [cleOf('P', id), seuil]));
    const { demande } = ordreOf([plan({ A: [10, 1, 0, 0], B: [20, 2, 0, 0] })], { ...retrait('DISPO'), seuils });
    return getDemandeSimulable(demande).instructions.map(({ idFonds }) => idFonds);
  };
  expect([attend('A'), attend('A', 'B')]).toEqual([['B'], ['A', 'B']]);
});

test('a fund that waits for a price names its plan where the saver holds it in another one too', () => {
  const seuil = { seuil: 12, sensPlancher: true, idInstrumentDeclenchement: 'I', type: 'VPP' };
  const vendu = plan({ A: [10, 1, 0, 0] });
  const [fondsVendu] = vendu.fonds;
  const instrumentsDeclenchement = [{ id: 'I', type: 'VPP' }];
  const dispositifs = [{ ...vendu, fonds: [{ ...fondsVendu, instrumentsDeclenchement }] }];
  const nommer = (idFonds: string) => {
    const tenus = [
      { idDispositif: 'P', nomExact: 'PER, déduits', positionsSalarieFondsDto: [{ idFonds: 'A' }] },
      // Nothing of it is sold.
      { idDispositif: 'Q', nomExact: 'PER, employeur', positionsSalarieFondsDto: [{ idFonds }] },
    ] as Plan[];
    const plans = getPlansRachat({ mtBrutDispoTot: 10, mtBrutIndispoTot: 0, dispositifs }, tenus, 'DISPO');
    return ordreOf(plans, { ...retrait('DISPO'), seuils: { [cleOf('P', 'A')]: seuil } }).seuils[0].libelle;
  };
  expect([nommer('A'), nommer('B')]).toEqual(['Fonds A, PER, déduits', 'Fonds A']);
});

test.each<[string, Preuve, Retrait['montants'], [string | undefined, boolean]]>([
  [
    'the papers hold it',
    { documents: { idLotUpload: 'L' }, reglement: { mode: 'NOTAIRE', idLotUpload: 'L' } },
    {},
    ['L', true],
  ],
  [
    'alone it would be taken for all papers',
    { reglement: { mode: 'NOTAIRE', idLotUpload: 'R' } },
    {},
    [undefined, false],
  ],
  ['nothing else is to be proved', { reglement: { mode: 'NOTAIRE', idLotUpload: 'R' } }, { 'P/A': 10 }, ['R', true]],
])("the notary's bank details count as sent only when they leave: %s", (_, preuve, montants, expected) => {
  const r = retrait('INDISPO', { 'P/B': 5, ...montants });
  const plans = [plan({ A: [10, 1, 0, 0], B: 'P/A' in montants ? [5, 1, 0, 0] : [0, 0, 5, 1] })];
  const { demande, hasRibNotaire } = ordreOf(plans, r, { ...CAS, preuves: { 12: preuve } }, 'NOTAIRE', '');
  expect([demande.idLotUpload, hasRibNotaire]).toEqual(expected);
  expect(demande).toMatchObject({ modeReglement: 'NOTAIRE', dateMotif: '03/11/2026' });
  // The saver needs no account for that, and gets no cheque.
  expect(demande.typePaiement).toBeUndefined();
});

/** Random numbers that are the same at each run. */
function suite(graine: number) {
  let n = graine;
  return (max: number) => {
    n = (n * 48271) % 2147483647;
    return n % (max + 1);
  };
}

test('whatever is held and asked: euros and parts agree, the sum is what was asked, nothing is above what is held', () => {
  const au = suite(20261223);
  for (let essai = 0; essai < 5000; essai++) {
    const precision = au(3) + 2;
    const avoirs = Array.from({ length: au(5) + 1 }, (): Avoir => {
      const vl = (au(20_000) + 100) / 100;
      const [dispo, indispo] = [au(1), au(1)].map((la) => (la ? au(10 ** (precision + au(3))) / 10 ** precision : 0));
      return [getSomme([dispo * vl]), dispo, getSomme([indispo * vl]), indispo];
    });
    const isPilote = !!au(1);
    const p = plan(Object.fromEntries(avoirs.map((avoir, i) => [`F${i}`, avoir])), { isPilote });
    for (const fond of p.fonds) fond.precisionParts = precision;
    const quoi = au(1) ? 'DISPO' : 'INDISPO';
    const sansDispo = quoi === 'INDISPO' && !!au(1);
    const max = getMaximumPlan(p, quoi, sansDispo);
    const voulu = au(Math.round(max * 130)) / 100;
    const montants = isPilote
      ? { [cleOf('P')]: voulu }
      : Object.fromEntries(p.fonds.map(({ idFonds }) => [cleOf('P', idFonds), au(100_000) / 100]));
    const vendues = getLignesRachat(p, retrait(quoi, montants, sansDispo));

    const parAvoir = new Set(vendues.map(({ idFonds, avoirs: kind }) => idFonds + kind));
    expect(parAvoir.size).toBe(vendues.length);
    for (const { idFonds, avoirs: kind, montant, nbParts } of vendues) {
      const fond = p.fonds.find((autre) => autre.idFonds === idFonds)!;
      const [mt, parts] =
        kind === 'DISPO' ? [fond.mtBrutDispo, fond.nbPartsDispo] : [fond.mtBrutIndispo, fond.nbPartsIndispo];
      if (quoi === 'DISPO' || sansDispo) expect(kind).toBe(quoi);
      expect(montant).toBeLessThanOrEqual(mt);
      expect(nbParts).toBeLessThanOrEqual(parts);
      expect(montant === mt ? nbParts : parts).toBe(parts);
      // Half a part unit, at this holding's own price.
      expect(Math.abs((nbParts * mt) / parts - montant)).toBeLessThanOrEqual(((mt / parts) * 0.5001) / 10 ** precision);
    }
  }
});

test('what was typed is shown as it will be sent once less is held, and nothing of a fund that is gone', () => {
  const p = plan({ A: [600, 6, 50, 1], B: [0, 0, 300, 3] });
  const typed = { 'P/A': 1000, 'P/B': 100, 'P/C': 40, 'Q/A': 10 };
  expect(limiter(typed, getLignesAvoirs([p], 'DISPO'))).toEqual({ 'P/A': 600 });
  expect(limiter(typed, getLignesAvoirs([p], 'INDISPO', true))).toEqual({ 'P/A': 50, 'P/B': 100 });
  expect(limiter({ 'P/pilote': 2000 }, getLignesAvoirs([{ ...p, isPilote: true }], 'INDISPO'))).toEqual({
    'P/pilote': 950,
  });
});

test.each([
  [true, [['ENTPAY'], ['ENTPAY']]],
  [false, [['ENTPAY'], ['VIROUT']]],
  [false, [['ENTPAY'], []]],
  [false, [undefined]],
  [false, []],
] as const)('the employer pays all: %s for %j', (isSeul, types) => {
  const operations = types.map((siens) => ({
    reglements: siens?.map((type) => ({ type, nomBeneficiaire: '', montant: 1 })),
  }));
  expect(isPayeParEmployeur(operations)).toBe(isSeul);
});

test.each<[string, Record<string, number>, Record<string, number>]>([
  ['its own funds, where they have it', { A: 400, B: 100 }, { 'P/A': 400, 'P/B': 100 }],
  ['the others as well, where they do not', { C: 300, B: 200 }, { 'P/A': 400, 'P/B': 100 }],
  ['all that is available', { C: 700 }, { 'P/A': 600, 'P/B': 100 }],
])('without its event a withdrawal takes the same amount of %s', (_, voulus, montants) => {
  const p = plan({ A: [600, 6, 50, 1], B: [100, 1, 500, 5], C: [0, 0, 900, 9] });
  const ventes = Object.entries(voulus).map(([idFonds, montant]) => ({ idDispositif: 'P', idFonds, montant }));
  expect(reprendre(ventes, getLignesAvoirs([p], 'DISPO'))).toEqual(montants);
  const pilote = getLignesAvoirs([{ ...p, isPilote: true }], 'DISPO');
  expect(reprendre(ventes, pilote)).toEqual({ 'P/pilote': getSomme(Object.values(voulus)) });
});
