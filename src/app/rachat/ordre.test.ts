import { expect, test } from 'vitest';
import { getSomme } from '@app/core/utils/money';
import {
  cleSeuil,
  getDemande,
  getDemandeSimulable,
  getLignes,
  getMaximumPlan,
  getPartsAffichees,
  isPayeParEmployeur,
  isTropFaible,
  limiter,
  type PlanRachat,
  repartir,
  type Retrait,
  type SaisieCarte,
} from './ordre';
import { type FondsEligible } from '@app/core/rachat/rachat.model';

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

const retrait = (avoirs: Retrait['avoirs'], saisie?: SaisieCarte): Retrait => ({
  avoirs,
  choix: saisie ? 'PARTIEL' : 'TOTAL',
  saisies: saisie ? { C: saisie } : {},
  seuils: {},
});
const lignes = (p: PlanRachat, r: Retrait) =>
  getLignes(p, r).map(({ idFonds, avoirs, montant, nbParts }) => [idFonds, avoirs, montant, nbParts]);

const PILOTE = plan({ A: [1000, 90, 1000, 80.1234], B: [1700, 15.4321, 300, 2.7123] }, { isPilote: true });

test('a piloted plan gives in proportion to what it holds, what was locked first', () => {
  expect(lignes(PILOTE, retrait('INDISPO', { plans: { P: { pilote: 1000 } } }))).toEqual([
    ['A', 'INDISPO', 500, 40.0617],
    ['B', 'DISPO', 200, 1.8155],
    ['B', 'INDISPO', 300, 2.7123],
  ]);
});

test('without what is available, a piloted plan gives at most what was locked', () => {
  const saisie = { plans: { P: { pilote: 2000 } }, sansDispo: true };
  expect(lignes(PILOTE, retrait('INDISPO', saisie))).toEqual([
    ['A', 'INDISPO', 1000, 80.1234],
    ['B', 'INDISPO', 300, 2.7123],
  ]);
  expect(getMaximumPlan(PILOTE, 'INDISPO', true)).toBe(1300);
});

test('the hint cuts parts, the order rounds them, and all is exactly all', () => {
  const simple = plan({ A: [1000, 12.3456, 0, 0] });
  const [fond] = simple.fonds;
  expect([100, 1000].map((montant) => getPartsAffichees(montant, fond, 'DISPO'))).toEqual([1.2345, 12.3456]);
  expect(lignes(simple, retrait('DISPO', { plans: { P: { A: 100 } } }))).toEqual([['A', 'DISPO', 100, 1.2346]]);
  expect(lignes(simple, retrait('DISPO', { plans: { P: { A: 1000 } } }))).toEqual([['A', 'DISPO', 1000, 12.3456]]);
});

test.each([
  [0.49, true],
  [0.5, false],
])('%d € of 10 parts worth 100 000 €: too little? %s', (montant, expected) => {
  expect(isTropFaible(montant, fonds('A', [100_000, 10, 0, 0]))).toBe(expected);
});

test('a full withdrawal leaves the deducted payments where the saver asks for it', () => {
  const plans = [plan({ A: [10, 1, 20, 2] }), plan({ B: [30, 3, 0, 0] }, { idDispositif: 'Q', naturePoche: 'VVDF' })];
  const tout = retrait('INDISPO');
  expect(getDemande(plans, tout)).toMatchObject({ type: 'TOTAL', instructions: [{}, {}, { idDispositif: 'Q' }] });
  const demande = getDemande(plans, { ...tout, choix: 'TOTAL-VVDF' });
  expect([demande.type, demande.instructions.length]).toEqual(['TOTAL_NON_IR', 2]);
  expect(getDemande(plans, retrait('DISPO')).instructions.map(({ montant }) => montant)).toEqual([10, 30]);
});

test('lines that wait for a price are simulated only when all do', () => {
  const seuil = { seuil: 12, sensPlancher: true, idInstrumentDeclenchement: 'I', type: 'VPP' };
  const attend = (...ids: string[]) =>
    getDemandeSimulable(
      getDemande([plan({ A: [10, 1, 0, 0], B: [20, 2, 0, 0] })], {
        ...retrait('DISPO'),
        seuils: Object.fromEntries(ids.map((id) => [cleSeuil('P', id), seuil])),
      }),
    ).instructions.map(({ idFonds }) => idFonds);
  expect([attend('A'), attend('A', 'B')]).toEqual([['B'], ['A', 'B']]);
});

/** The same numbers at each run. */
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
      ? { pilote: voulu }
      : Object.fromEntries(p.fonds.map(({ idFonds }) => [idFonds, au(100_000) / 100]));
    const vendues = getLignes(p, retrait(quoi, { plans: { P: montants }, sansDispo }));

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
    if (isPilote) {
      const parts = repartir(
        voulu,
        p.fonds.map((fond) =>
          getSomme([!sansDispo && fond.mtBrutDispo, quoi === 'INDISPO' && fond.mtBrutIndispo].map(Number)),
        ),
      );
      expect(getSomme(parts)).toBe(Math.min(voulu, max));
    }
  }
});

test('what was typed is shown as it will be sent once less is held, and nothing of a fund that is gone', () => {
  const p = plan({ A: [600, 6, 50, 1], B: [0, 0, 300, 3] });
  const tapee = { plans: { P: { A: 1000, B: 100, C: 40 }, Q: { A: 10 } } };
  expect(limiter(tapee, [p], 'DISPO').plans).toEqual({ P: { A: 600 } });
  expect(limiter({ ...tapee, sansDispo: true }, [p], 'INDISPO').plans).toEqual({ P: { A: 50, B: 100 } });
  const pilote = { ...p, isPilote: true };
  expect(limiter({ plans: { P: { pilote: 2000 } } }, [pilote], 'INDISPO').plans).toEqual({ P: { pilote: 950 } });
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
