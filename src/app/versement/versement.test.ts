import { type InitVersementPer } from '@app/core/versement/per.service';
import { NEVER, of, Subject, throwError } from 'rxjs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type Plan, type DispositifMetier, type PositionFonds } from '@app/core/dispositifs';
import { type Entreprise } from '@app/core/entreprise';
import { type ContratPer } from '@app/core/individu';
import { tirages } from '@app/core/flux/prevision.testing';
import { getSomme } from '@app/core/utils/money';
import { SuiviFrais } from './montants/suivi-frais';
import { getDefautMontants, getRefusContrat, type SaisiePlan } from './montants/montants';
import {
  getInstructionsVersement,
  getPartsVersement,
  getPartsContrat,
  repartirCommeAvoirs,
  repartirSelonMinimum,
} from '@app/core/versement/ordre';
import { getPlansEnLigne } from '@app/core/versement/ouverture';
import {
  getBlocageVersement,
  getDureeBlocage,
  getChoixDeductible,
  getPlansVersement,
  getPlansOuverts,
  getPoches,
  getSupports,
  type Support,
} from '@app/core/versement/plans';
import { type TypeVersement } from '@app/core/versement/versement.model';

const fonds = (idFonds: string, changes: Partial<PositionFonds> = {}) =>
  ({ idFonds, libelleFonds: idFonds, vvautoriseC: true, statutFonds: 'Actif', mtBrut: 0, ...changes }) as PositionFonds;

const poche = (changes: Partial<Plan> = {}) =>
  ({
    idDispositif: '1',
    codeDispositifMetier: 'P',
    codeRegroupement: 'ES',
    typeDispositif: 'PEE',
    flagDispositifVVautoriseC: true,
    flagDispositifSousAutorise: true,
    flagDispositifActif: true,
    flagVVE: true,
    positionsSalarieFondsDto: [fonds('A')],
    ...changes,
  }) as Plan;

const CONTRATS = { isAutorise: true, numeros: ['C1'] };
const VVDF = poche({ codeRegroupement: 'ER', typeDispositif: 'PERCO', naturePoche: 'VVDF', flagDeployePacte: true });
const VVNDF = { ...VVDF, idDispositif: '2', naturePoche: 'VVNDF', flagVVE: false, flagVVP: true };
const PLUS_TARD = { idDispositif: '2', dtAccessEntVV: '2099-03-01' };
const CONTRAT = poche({ codeRegroupement: 'RC', typeDispositif: 'ART 83', isContrat: true, numeroContratPER: 'C1' });

describe('where money may go', () => {
  test.each<[string, Partial<Plan>, string[]]>([
    ['a plan', {}, ['A', 'B']],
    ['a closed one', { flagDispositifSousAutorise: false }, []],
    ['one that takes no payment', { flagVVE: false }, []],
    [
      'locked, closed and unknown funds',
      {
        positionsSalarieFondsDto: [
          fonds('A', { fondsVerrouille: true }),
          fonds('C', { statutFonds: 'Clos' }),
          fonds('D', { vvautoriseC: undefined }),
        ],
      },
      ['B'],
    ],
  ])('%s', (_, changes, expected) => {
    const ouverts = getPlansOuverts([poche(changes)], { 1: [fonds('A'), fonds('B')] });
    expect(ouverts.flatMap((plan) => plan.positionsSalarieFondsDto.map(({ idFonds }) => idFonds))).toEqual(expected);
  });

  test.each([
    ['versement-es', CONTRATS, ['PEE']],
    ['versement-er', CONTRATS, ['ART 83', 'PERCO']],
    ['versement-er', { ...CONTRATS, isAutorise: false }, ['PERCO']],
    ['versement-er', { ...CONTRATS, numeros: [] }, ['PERCO']],
    ['abondement', CONTRATS, ['PEE']],
  ] as const)('%s with %o', (type, contrats, expected) => {
    const pee = poche({ codeDispositifMetier: 'E', positionsSalarieFondsDto: [fonds('A', { flagAbondableVV: true })] });
    const plans = getPlansVersement([pee, VVDF, { ...CONTRAT, codeDispositifMetier: 'R' }], type, contrats);
    expect(plans.map(({ typeDispositif }) => typeDispositif).sort()).toEqual(expected);
  });

  test.each<[string, TypeVersement, Partial<Plan>[], string[]]>([
    ['while another is open', 'versement-es', [{}, PLUS_TARD], ['1']],
    ['while another could earn the same', 'abondement', [{}, PLUS_TARD], ['1']],
    ['where all do', 'versement-es', [PLUS_TARD, { ...PLUS_TARD, idDispositif: '3' }], ['2', '3']],
    ['where the other has no fund', 'versement-es', [{ positionsSalarieFondsDto: [] }, PLUS_TARD], ['1', '2']],
    ['where the other is another employer’s', 'versement-es', [{ idEntreprise: 'B' }, PLUS_TARD], ['1', '2']],
  ])('a plan that opens later, %s (%s)', (_, type, changes, expected) => {
    const positionsSalarieFondsDto = [fonds('A', { flagAbondableVV: true })];
    const ouverts = changes.map((change) => poche({ idEntreprise: 'A', positionsSalarieFondsDto, ...change }));
    const plans = getPlansVersement(ouverts, type, CONTRATS).flatMap(({ listDispos }) => listDispos);
    expect(plans.map(({ idDispositif }) => idDispositif)).toEqual(expected);
  });

  test.each([
    ['both pockets, once', [VVDF, { ...VVNDF, flagVVE: true }], [true, false]],
    ['one pocket is closed to this frequency', [VVDF, VVNDF], [true]],
    [
      'one pocket has no fund that takes money',
      [VVDF, { ...VVNDF, flagVVE: true, positionsSalarieFondsDto: [] }],
      [true],
    ],
    ['a savings plan', [poche()], []],
    ['a contract outside the law', [CONTRAT], [true]],
    ['a contract under it', [{ ...CONTRAT, flagDeployePacte: true }], [true, false]],
  ])('%s: deducted or not?', (_, dispositifs, expected) => {
    const [plan] = getPlansVersement(
      dispositifs,
      dispositifs[0].typeDispositif === 'PEE' ? 'versement-es' : 'versement-er',
      CONTRATS,
    );
    expect(getChoixDeductible(plan, 'unique', true)).toEqual(expected);
  });

  const NON = { ...VVNDF, flagVVE: true };
  const ES = { ...VVDF, idDispositif: '3', naturePoche: 'ES' };
  const ASSURE = { isAssurantiel: true };
  test.each<[string, Plan[], string[]]>([
    ['both', [VVDF, NON], ['P oui 1', 'P non 2']],
    ["the company's, and both", [ES, VVDF, NON], ['P oui 1', 'P non 2']],
    ["the company's, managed in another way", [{ ...ES, gestion: 'pilote' }, VVDF, NON], ['P oui 1', 'P non 2']],
    ['the deducted one, managed in another way', [{ ...VVDF, gestion: 'pilote' }, NON], ['P oui 1', 'P non 2']],
    ["the company's, where the other is closed", [ES, { ...VVDF, flagDispositifActif: false }], []],
    ['one that an insurer keeps', [{ ...VVDF, ...ASSURE }], ['P oui 1']],
    ['an insured one, and one closed to this rhythm', [VVDF, VVNDF].map((p) => ({ ...p, ...ASSURE })), ['P oui 1']],
    [
      'an insured one without funds',
      [VVDF, { ...NON, positionsSalarieFondsDto: [] }].map((p) => ({ ...p, ...ASSURE })),
      ['P oui 1', 'P non 2'],
    ],
  ])('each answer has its pocket, and only these are offered: %s', (_, dispositifs, expected) => {
    const plans = getPlansVersement(getPlansOuverts(dispositifs, {}), 'versement-er', CONTRATS);
    const choix = plans.flatMap((plan) =>
      getChoixDeductible(plan, 'unique', true).map((deductible) => {
        const ids = getPoches(plan, 'unique', deductible).map(({ idDispositif }) => idDispositif);
        return [plan.codeDispositifMetier, deductible ? 'oui' : 'non', ...ids].join(' ');
      }),
    );
    expect(choix).toEqual(expected);
  });

  test.each([
    ['2031-12-23', undefined, '2026-12-23'],
    ['2031-06-01', '2028-06-01T00:00:00.000+0100', '2026-12-23'],
    ['2031-12-23', '2100-01-01T00:00:00.000+0100', '2026-12-23'],
    ['2031-12-23', '2020-06-01T00:00:00.000+0100', '2026-12-23'],
    // The day of another payment, not of the plan.
    ['2032-01-11', '2031-12-31T00:00:00.000+0100', '2027-01-11'],
    ['2032-06-01', '2028-06-01T00:00:00.000+0100', '2027-01-04'],
    ['2033-02-28', undefined, '2028-02-29'],
  ])('locked until %s where money is due on %s, at the price of %s', (expected, dtEcheance, prix) => {
    const positionSalarieFondsEchDto = [{ dtEcheance, mtBrut: 1, nbParts: 1 }];
    const positionsSalarieFondsDto = [fonds('A', { positionSalarieFondsEchDto })];
    const plan = poche({ dureeBlocage: 5, positionsSalarieFondsDto });
    const dansUnAutre = [{ dtEcheance: '2028-02-15', mtBrut: 1, nbParts: 1 }];
    const autre = poche({
      codeDispositifMetier: 'AUTRE',
      positionsSalarieFondsDto: [fonds('A', { positionSalarieFondsEchDto: dansUnAutre })],
    });
    expect(getBlocageVersement(plan, [autre, plan], undefined, new Date(prix))).toBe(expected);
  });

  test.each<[string | number, string, Partial<Plan>]>([
    ['disponible', 'a retirement plan', { typeDispositif: 'PERCO' }],
    ['disponible', 'one whose group tells it', { codeRegroupement: 'ER', dureeBlocage: 5 }],
    ['rente', 'a contract', { typeDispositif: 'PERCO', isContrat: true }],
    ['rente', 'a contract that is new to the saver', { typeDispositif: 'ART 83' }],
    [5, 'savings', { typeDispositif: 'PEE', dureeBlocage: 5 }],
  ])('who has retired finds new money "%s" in %s', (duree, _, plan) => {
    expect(getDureeBlocage(plan, { flagRetraiteJustifiee: true })).toBe(duree);
    expect(getDureeBlocage(plan, {})).toBe(duree === 5 ? 5 : 'retraite');
  });

  test('where money falls due on several days of the year, the years are told', () => {
    const positionSalarieFondsEchDto = ['2027-04-30', '2028-06-01'].map((dtEcheance) => ({
      dtEcheance,
      mtBrut: 1,
      nbParts: 1,
    }));
    const positionsSalarieFondsDto = [fonds('A', { positionSalarieFondsEchDto })];
    const plan = poche({ dureeBlocage: 5, positionsSalarieFondsDto });
    expect(getBlocageVersement(plan, [plan], undefined, new Date('2026-12-23'))).toBe(5);
  });

  test('a plan that is partly piloted is two choices, its piloted part one line; a contract stays one', () => {
    const fondsA = [fonds('A'), fonds('B')];
    const pilote = poche({ idDispositif: '3', gestion: 'pilote', positionsSalarieFondsDto: fondsA });
    const plans = getPlansVersement([poche(), pilote], 'versement-es', CONTRATS);
    expect(plans.map(({ codeDispositifMetier }) => codeDispositifMetier)).toEqual(['P', 'P-pilote']);
    expect(getSupports(plans[1].listDispos, 'versement-es').fonds.map(({ idFonds }) => idFonds)).toEqual(['A']);
    // Pockets that offer the same funds have their names above these.
    const poches = ['I', 'II'].map((nomExact) => poche({ nomExact }));
    expect(getSupports(poches, 'versement-er').fonds.map(({ groupe }) => groupe)).toEqual(['I', 'II']);
    const contrat = [CONTRAT, { ...CONTRAT, gestion: 'pilote' as const }];
    expect(getPlansVersement(contrat, 'versement-er', CONTRATS)).toHaveLength(1);
  });
});

const [FERMEE, OUVERTE] = ['N', 'Y'].map((flagVVEInternet) => ({ idEntreprise: 'E', flagVVEInternet }) as Entreprise);
const DE_E = { idEntreprise: 'E' };
const connus = (...numeros: string[]) => ({
  contrats: numeros.map((numeroContrat) => ({ numeroContrat }) as ContratPer),
});

test.each<[string, boolean, ...Parameters<typeof getPlansEnLigne>]>([
  ['an employer takes payments', true, [poche(DE_E)], [OUVERTE]],
  ['none does', false, [poche(DE_E)], [FERMEE]],
  ['it takes regular payments alone', true, [poche({ ...DE_E, flagVVP: true })], [{ ...FERMEE, flagVVPInternet: 'Y' }]],
  ['none is known yet', true, [poche(DE_E)], []],
  ['another one may', true, [poche(DE_E), poche({ idEntreprise: 'F' })], [FERMEE]],
  ['no plan does', false, [poche({ ...DE_E, flagDispositifActif: false })], [OUVERTE]],
  ['there is no plan', false, [], [OUVERTE]],
  ['a contract', true, [CONTRAT], [], connus('C1')],
  ['one that takes none', false, [CONTRAT], [], connus('C2')],
  ['contracts that the account keeper closed', false, [CONTRAT], [], connus('C1'), { nom: '', valeur: 'N' }],
])('%s: can the saver pay in? %s', (_, expected, ...donnees) => {
  expect(getPlansEnLigne(...donnees).length > 0).toBe(expected);
});

const saisie = (
  montant: number,
  plan: Partial<DispositifMetier> = {},
  reste: Partial<SaisiePlan> = {},
): SaisiePlan => ({
  plan: plan as DispositifMetier,
  montant,
  choix: [],
  minimum: 0.01,
  ...reste,
});

test.each([
  ['nothing typed', [saisie(0)], 0, 'vide'],
  ['floats that add up to the ceiling', [saisie(1582.24), saisie(1413.98), saisie(92.25)], 3088.47, ''],
  ['one cent more', [saisie(1582.24), saisie(1413.98), saisie(92.26)], 3088.47, 'plafond'],
  ['a contract above the ceiling', [saisie(700, { isContrat: true })], 500, 'plafond'],
  ['no ceiling', [saisie(1e6)], 0, ''],
  ['a contract beside a plan', [saisie(1, { isContrat: true }), saisie(1)], 0, 'seul'],
  ['exactly the least', [saisie(50, {}, { minimum: 50 })], 0, ''],
  ['less', [saisie(49.99, {}, { minimum: 50 })], 0, 'minimum'],
  [
    'a plan without its choice, before one that has it',
    [saisie(1, {}, { choix: [true, false] }), saisie(1, {}, { choix: [true, false], deductible: true })],
    0,
    'deductible',
  ],
])('%s', (_, saisies, plafond, expected) => {
  expect(getDefautMontants(saisies, plafond)).toBe(expected);
});

const SUPPORTS = [33.33, 33.33, 33.34].map((pourcentageSupport, i) => ({
  idFonds: `F${i}`,
  nomSupport: '',
  pourcentageSupport,
}));
const INIT: InitVersementPer = {
  compteReflet: '',
  listeSupport: { supports: SUPPORTS },
  listeTypeVersement: {
    typeVersements: [
      { codeTypeVersement: 'VVL', autorisationTypeVersement: 'O', montantVersementMin: 100, montantVersementMax: 5000 },
      {
        codeTypeVersement: 'VVP',
        autorisationTypeVersement: 'O',
        montantVersementMin: 50,
        montantVersementMax: 0,
        listePeriodicite: { periodicites: [{ libellePeriodicite: 'Mensuelle', montantMin: 60, montantMax: 900 }] },
      },
    ],
  },
};

test.each([
  ['unique', 99.99, { montantMin: 100, montantMax: 5000 }],
  ['unique', 5000, undefined],
  ['unique', 5000.01, { montantMin: 100, montantMax: 5000 }],
  ['programme', 49, { montantMin: 50, montantMax: 0 }],
  ['programme', 55, { montantMin: 60, montantMax: 900 }],
  ['programme', 900, undefined],
] as const)('a contract takes %s %d €?', (frequence, montant, expected) => {
  const rythme = { idEntreprise: '', frequence, periodicite: 'Mensuelle' as const };
  expect(getRefusContrat(INIT, rythme, montant)).toEqual(expected);
  const fermee = { ...INIT, listeTypeVersement: undefined };
  expect(getRefusContrat(fermee, rythme, montant)).toEqual({ motif: '' });
});

test('a contract takes only the rhythms that it lists', () => {
  const rythme = { idEntreprise: '', frequence: 'programme' as const, periodicite: 'Annuelle' as const };
  expect(getRefusContrat(INIT, rythme, 100)).toEqual({ rythmes: ['Mensuelle'] });
});

test.each([
  [20, [326.63, 326.63, 326.74]],
  [10, [329.97, 329.97, 330.06]],
])('a contract splits 1000 € less %d €', (frais, expected) => {
  expect(getPartsContrat({ code: '', montant: 1000, frais }, INIT, '1').map(({ net }) => net)).toEqual(expected);
});

const support = (idDispositif: string, idFonds: string, mtBrut = 0): Support => ({
  libelleFonds: idFonds,
  idDispositif,
  idFonds,
  mtBrut,
});

test.each([
  [
    'three equal holdings',
    100,
    [
      ['9', '12', 5],
      ['9', '7', 5],
      ['9', '101', 5],
    ],
    { '9-7': 33.34, '9-12': 33.33, '9-101': 33.33 },
  ],
  [
    'the gap goes to the largest',
    1000,
    [
      ['1', 'A', 1],
      ['2', 'B', 2],
    ],
    { '1-A': 333.33, '2-B': 666.67 },
  ],
  ['nothing held', 100, [['1', 'A', 0]], {}],
] as const)('as what is held: %s', (_, total, tenus, expected) => {
  const supports = tenus.map(([plan, fond, mtBrut]) => support(plan, fond, mtBrut));
  expect(repartirCommeAvoirs(total, supports)).toEqual(expected);
});

test.each([
  ['a share below the minimum goes to the others', 100, { A: 90, B: 8, C: 2 }, { A: 91.84, B: 8.16 }],
  ['one after the other, the smallest first', 10, { A: 3, B: 2, C: 1 }, { A: 6, B: 4 }],
  ['nothing where none can take it', 3, { A: 3 }, {}],
])('as what is held, in funds that take 4 € or more: %s', (_, total, tenus, expected) => {
  const supports = Object.entries(tenus).map(([fond, mtBrut]) => ({ ...support('1', fond, mtBrut), min: 4 }));
  const attendu = Object.fromEntries(Object.entries(expected).map(([fond, montant]) => [`1-${fond}`, montant]));
  expect(repartirSelonMinimum(total, supports)).toEqual(attendu);
});

test('as what is held: the share of a closed fund goes to the others, where it is not to stay', () => {
  const [a, b, ferme] = [support('1', 'A', 300), support('1', 'B', 100), support('1', 'C', 400)];
  expect(repartirSelonMinimum(100, [a, b], [ferme], [])).toEqual({ '1-A': 75, '1-B': 25 });
  expect(repartirSelonMinimum(100, [a, b], [ferme])).toEqual({ '1-A': 37.5, '1-B': 12.5 });
});

test('whatever is typed and shared out, what is sent adds up, before fees and after', () => {
  tirages(2000, (tirer) => {
    const cents = (max: number) => (1 + tirer(max * 100)) / 100;
    const montant = cents([5, 500, 90_000][tirer(3)]);
    const frais = tirer(4) ? Math.min(montant, cents(Math.ceil(montant / 20))) : 0;
    const supports = Array.from({ length: 1 + tirer(8) }, (_, i) => support('1', `${i}`, cents(9000)));
    const unite = tirer(2) ? 'pourcentage' : 'euros';
    const total = unite === 'euros' ? montant : 100;
    const lignes = repartirCommeAvoirs(total, supports);
    expect(getSomme(Object.values(lignes))).toBe(total);

    const parts = getPartsVersement({ code: '', montant, frais }, supports, { unite, lignes });
    const listeSupport = {
      supports: supports.map(({ idFonds, mtBrut = 0 }) => ({ idFonds, nomSupport: '', pourcentageSupport: mtBrut })),
    };
    const duContrat = getPartsContrat({ code: '', montant, frais }, { compteReflet: '', listeSupport }, '1');
    for (const part of [parts, duContrat]) {
      expect(getSomme(getInstructionsVersement(part).map(({ valeur }) => valeur))).toBe(montant);
      expect(getSomme(part.map(({ net }) => net))).toBe(getSomme([montant, -frais]));
      expect(part.every(({ brut, net }) => brut > 0 && net >= 0)).toBe(true);
    }
  });
});

describe('fees', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  test('each plan has its own, and only for the amount that stands there', () => {
    const reponses: Record<string, Subject<number>> = {};
    const suivi = new SuiviFrais((code, { montant }) => (reponses[code + montant] = new Subject()));
    const demander = (code: string, montant: number) => {
      suivi.suivre(code, { montant });
      vi.runAllTimers();
    };
    demander('A', 10);
    demander('A', 20);
    demander('B', 10);
    reponses.A10.next(1);
    reponses.B10.next(3);
    expect(suivi.frais()).toMatchObject({ A: { etat: 'attente' }, B: { etat: 'connu', frais: 3 } });
    reponses.A20.next(2);
    expect(suivi.frais().A).toMatchObject({ etat: 'connu', frais: 2 });
    suivi.suivre('A');
    expect(suivi.frais().A).toBeUndefined();
  });

  test('a failure is told, and can be tried again', () => {
    const reponses = [throwError(() => new Error()), of(4)];
    const suivi = new SuiviFrais(() => reponses.shift() ?? NEVER);
    suivi.suivre('A', { montant: 10 });
    vi.runAllTimers();
    expect(suivi.frais().A?.etat).toBe('echec');
    suivi.reessayer('A');
    vi.runAllTimers();
    expect(suivi.frais().A).toMatchObject({ etat: 'connu', frais: 4 });
  });
});
