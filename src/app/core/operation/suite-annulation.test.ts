import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Plan } from '../dispositifs/dispositifs.model';
import { type Entreprise } from '../entreprise/entreprise.model';
import { type Individu } from '../individu/individu.model';
import { type BaseJuridique } from '../juridique/juridique.model';
import { type VersementPropose } from '../versement/abondement.model';
import { type Instruction, type Operation } from './operation.model';
import { uneInstruction, uneOperation } from './operation.testing';
import { type Autres, type AutresVersements, getSuites, isVersementLaisse } from './suite-annulation';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-20T10:00:00Z') }));
afterEach(() => void vi.useRealTimers());

const format = { transform: String };
/** The names of their texts, with their values. */
const lireSuites = (operation: Operation, autres: Autres, epargnant?: Partial<Individu>, isChange?: boolean) =>
  getSuites(operation, autres, format, epargnant, isChange).map(({ key, interpolation = {} }) =>
    [key.split('.').at(-1), ...Object.values(interpolation)].join(' '),
  );

const retrait = (changes: Partial<Operation>) =>
  uneOperation({ type: 'RACH_AE', typeAvoirs: 'DISPO', instructions: [uneInstruction()], ...changes });
const MARIAGE: Partial<Operation> = { type: 'RACH_HE', typeAvoirs: 'INDISPO', codeMotifDeblocage: 'MARIAGE' };
const MARIAGE_DISPO: Partial<Operation> = { ...MARIAGE, typeAvoirs: 'DISPO' };
/** This one frees money for half a year, others for ever. */
const DEBLOCAGES = [
  { codeSousMotif: 'MARIAGE', dateMinimaleMotif: '2025-09-20' },
  { codeSousMotif: 'INVALIDITE' },
] as BaseJuridique[];
const ANCIEN = 'evenement_avant 2025-09-20';
/** What it was to free is available by now. */
const ECHU = { ...MARIAGE, instructions: [uneInstruction({ dateEcheance: '2026-03-20' })] };
const CREANCE: Partial<Operation> = {
  reglements: [{ type: 'CREANCE', nomBeneficiaire: 'Trésor public', montant: 300 }],
};
const ARRIVE: Partial<Operation> = { statut: 'CPTA', datePrevReglementFCP: '2025-11-03' };

test.each<[string, Partial<Operation>, Partial<Operation>[], string[], string[]]>([
  ['the only one', {}, [], [], ['avant']],
  ['one of two', {}, [{}], [], ['autres_retraits']],
  ['one beside others that are over', {}, [ARRIVE, { statut: 'ANNULE' }], [], ['avant']],
  ['one beside regular ones', {}, [], ['501'], ['avant', 'retraits_reguliers']],
  ['one that no regular one has followed', { dateDeLaDemande: '2026-03-17' }, [], [], ['avant']],
  [
    'one on whose day regular ones may have ended',
    { dateDeLaDemande: '2026-03-16' },
    [],
    [],
    ['avant', 'reguliers_finis'],
  ],
  ['one beside regular ones from another employer', {}, [], ['502'], ['avant']],
  ['one that pays creditors', CREANCE, [], [], ['avant']],
  ['one that pays creditors, beside another', CREANCE, [{}], [], ['autres_retraits', 'dettes']],
  ['one that pays creditors, beside regular ones', CREANCE, [], ['501'], ['avant', 'retraits_reguliers', 'dettes']],
  ['what an event frees, beside regular ones', MARIAGE, [], ['501'], ['avant', ANCIEN]],
  ['what an event frees for ever', { ...MARIAGE, codeMotifDeblocage: 'INVALIDITE' }, [], [], ['avant']],
  ['the available part of such a withdrawal', MARIAGE_DISPO, [], [], ['avant']],
  ['that part, beside regular ones', MARIAGE_DISPO, [], ['501'], ['avant', 'reguliers_continuent']],
  [
    'that part, when regular ones may have ended',
    { ...MARIAGE_DISPO, dateDeLaDemande: '2026-03-16' },
    [],
    [],
    ['avant', 'reguliers_finis'],
  ],
  ['a part of what an event frees', MARIAGE, [MARIAGE], [], ['autres_retraits', 'evenement_pris']],
  ['a part, once the other one has arrived', MARIAGE, [{ ...MARIAGE, ...ARRIVE }], [], ['evenement_pris']],
  ['what has fallen due since', ECHU, [], [], ['avant']],
  ['what has fallen due since, beside another part', ECHU, [MARIAGE], [], ['autres_retraits']],
  ['the last part', MARIAGE, [{ ...MARIAGE, statut: 'ANNULE' }], [], ['avant', ANCIEN]],
  ['the locked part', MARIAGE, [{ codeMotifDeblocage: 'MARIAGE' }], [], ['autres_retraits', ANCIEN]],
  ['one event of two', MARIAGE, [{ ...MARIAGE, codeMotifDeblocage: 'DIVORCE' }], [], ['autres_retraits', ANCIEN]],
  ['that of one employer', MARIAGE, [{ ...MARIAGE, idEnt: '502' }], [], ['autres_retraits', ANCIEN]],
  ['one request of two', MARIAGE, [{ ...MARIAGE, dateDeLaDemande: '2026-03-12' }], [], ['autres_retraits', ANCIEN]],
])('who cancels %s', (_, annule, autres, employeurs, suites) => {
  const tous = [annule, ...autres].map((changes, i) => retrait({ idOpeInd: String(i), ...changes }));
  const programmes = employeurs.map((idEnt) => ({ idEnt }));
  const connus = { retraits: tous, programmes, demandes: [], deblocages: DEBLOCAGES };
  expect(lireSuites(tous[0], connus, { flagRetraiteJustifiee: true })).toEqual(suites);
});

test('who cancels a withdrawal while nothing else could be read is told what may be lost', () => {
  const lire = (changes: Partial<Operation>, autres: Autres = {}) => lireSuites(retrait(changes), autres);
  expect([lire({}), lire(MARIAGE), lire(MARIAGE, { deblocages: DEBLOCAGES })]).toEqual([
    ['retraits_peut_etre'],
    ['retraits_peut_etre', 'evenement_ancien'],
    ['retraits_peut_etre', ANCIEN],
  ]);
});

test.each([
  ['another plan', '2026-03-16', '2', [], ['avant', 'reguliers_finis']],
  ['another plan, and no regular withdrawal has followed', '2026-03-17', '2', [], ['avant']],
  [
    'another plan, beside regular withdrawals',
    '2026-03-17',
    '2',
    [{ idEnt: '501' }],
    ['avant', 'reguliers_continuent'],
  ],
  ['other funds of its plan', '2026-03-16', '1', [], ['avant']],
  ['other funds, beside regular withdrawals', '2026-03-16', '1', [{ idEnt: '501' }], ['avant', 'reguliers_continuent']],
])('who cancels a switch to %s', (_, dateDeLaDemande, idDispositif, programmes, suites) => {
  const instructions = [
    uneInstruction({ idDispositif: '1', indicateurArbitrage: 'Source' }),
    uneInstruction({ idDispositif, indicateurArbitrage: 'Cible' }),
  ];
  const arbitrage = uneOperation({ type: 'ARB', dateDeLaDemande, instructions });
  const autres = { programmes, arbitrages: [arbitrage] };
  expect(lireSuites(arbitrage, autres, { flagRetraiteJustifiee: true })).toEqual(suites);
});

test('who cancels one of several switches reads that the others go on', () => {
  const [un, autre] = ['1', '2'].map((idOpeInd) => uneOperation({ idOpeInd, type: 'ARB' }));
  expect(lireSuites(un, { arbitrages: [un, autre] })).toEqual(['autres_changements']);
  expect(lireSuites(un, { arbitrages: [un, { ...autre, statut: 'CPTA' }] })).toEqual(['avant']);
  expect(lireSuites(un, {})).toEqual(['changements_peut_etre']);
});

const ECHEANCE: Partial<Operation> = {
  type: 'ECHLEG',
  casDeGestion: 'ECHLEG',
  dateDeLaDemande: '2026-03-16',
  instructions: [uneInstruction({ type: 'RACH_TIT', statut: 'FIN_SAISIE' })],
};
test.each<[string, Partial<Operation>, string[], string[]]>([
  ['was to be paid out, beside regular withdrawals', {}, ['501'], ['reguliers_continuent']],
  ['was to be paid out when regular withdrawals may have ended', {}, [], ['reguliers_finis']],
  ['was to be paid out since', { dateDeLaDemande: '2026-03-17' }, [], []],
  ['was to stay where it is', { instructions: [] }, ['501'], []],
])('who erases an answer about money that fell due, and %s', (_, changes, employeurs, suites) => {
  const programmes = employeurs.map((idEnt) => ({ idEnt }));
  const lire = (connus: Autres) =>
    lireSuites(uneOperation({ ...ECHEANCE, ...changes }), connus, { flagRetraiteJustifiee: true });
  expect([lire({ programmes }), lire({})]).toEqual([suites, changes.instructions ? [] : ['reguliers_peut_etre']]);
});

const PLAN = {
  idDispositif: '7',
  flagDispositifVVautoriseC: true,
  flagDispositifSousAutorise: true,
  flagDispositifActif: true,
  flagVVE: true,
  positionsSalarieFondsDto: [
    { idFonds: '101', flagAbondableVV: true, flagAbondableINT: true },
    { idFonds: '106' },
    { idFonds: '107', flagAbondableINT: true },
  ],
} as Plan;
const ENTREPRISE = { habilitationEntreprise: {}, flagVVEInternet: 'Y' } as Entreprise;
const SANS_AJOUT = { modeAbondement: 'SANS_ABD' };
const ABONDE = { entreprise: ENTREPRISE, plans: [PLAN] };
const verse = (idFonds: string, montantNet: number, changes: Partial<Instruction> = {}) =>
  uneInstruction({ idFonds, montantNet, ...changes });
const SUIVANT: Partial<Operation> = {
  idOpeInd: '2',
  operationAnnulable: true,
  dateDeLaDemande: '2026-03-18',
  instructions: [verse('101', 500)],
};
const PRIME: Partial<Operation> = {
  idOpeInd: '3',
  casDeGestion: 'INT',
  statut: 'FIN_SAISIE',
  dateDeLaDemande: '2026-03-18',
  operationCollective: { idEntreprise: '501', nomEntreprise: '', dateLimiteRetourBO: '2026-03-30' },
  instructions: [verse('101', 500)],
};
const AUTRE: Partial<Operation> = { ...PRIME, idOpeInd: '4' };
const PLUS_TOT = { ...PRIME.operationCollective!, dateLimiteRetourBO: '2026-03-27' };
test.each<[string, number, Partial<Operation> | undefined, string[]]>([
  ['a bonus was placed since', 1000, PRIME, ['prime']],
  ['a bonus was placed before', 1000, { ...PRIME, dateDeLaDemande: '2026-03-16' }, []],
  ['a bonus was paid out since', 1000, { ...PRIME, instructions: [] }, []],
  [
    'a bonus was placed for retirement since',
    1000,
    { ...PRIME, instructions: [verse('101', 500, { typeDispositif: 'PERCO' })] },
    [],
  ],
  ['a bonus of another employer was placed since', 1000, { ...PRIME, idEnt: '502' }, []],
  [
    'a bonus was placed since, whose deadline has passed',
    1000,
    { ...PRIME, operationCollective: { ...PRIME.operationCollective!, dateLimiteRetourBO: '2026-03-19' } },
    [],
  ],
  ['a bonus has earned as much for each euro', 1000, { ...PRIME, montantBrutAbondement: 250 }, []],
  ['a bonus is placed in the next year', 1000, { ...PRIME, datePrevComptaFCP: '2027-01-04' }, []],
  ['nobody knows what was placed since', 1000, undefined, ['ajout_peut_etre']],
  ['it earned nothing', 0, PRIME, []],
  ['another payment was made since, without a top-up', 1000, SUIVANT, ['versement']],
  ['another one has earned less for each euro', 1000, { ...SUIVANT, montantBrutAbondement: 200 }, ['versement']],
  ['another one has earned as much for each euro', 1000, { ...SUIVANT, montantBrutAbondement: 250 }, []],
  ['another one was made before', 1000, { ...SUIVANT, dateDeLaDemande: '2026-03-16' }, []],
  ["another one can't be cancelled any more", 1000, { ...SUIVANT, operationAnnulable: false }, []],
  ['another one was made with another employer', 1000, { ...SUIVANT, idEnt: '502' }, []],
  ['another one counts for the next year', 1000, { ...SUIVANT, datePrevComptaFCP: '2027-01-04' }, []],
  ['another one is for a fund that earns nothing', 1000, { ...SUIVANT, instructions: [verse('106', 500)] }, []],
])('who cancels a payment where %s', (_, montantBrutAbondement, autre, suites) => {
  const versement = uneOperation({
    montantBrutAbondement,
    operationAnnulable: true,
    dateDeLaDemande: '2026-03-17',
    datePrevComptaFCP: '2026-03-19',
    instructions: [verse('101', 2000), verse('106', 9000), verse('101', 903, { origineAvoirs: 'ABD' })],
  });
  const autres = autre && { ...ABONDE, versements: [versement, uneOperation(autre)] };
  expect(lireSuites(versement, { versements: autres })).toEqual(suites);
});

test.each<[string, Partial<AutresVersements>]>([
  ['the employer adds nothing any more', { entreprise: { ...ENTREPRISE, parametreAbondement: SANS_AJOUT } }],
  ['the saver has left', { emploi: { idEntreprise: '501', libelleEntreprise: '', statut: 'SORTI' } }],
  ['its plan takes no payment', { plans: [{ ...PLAN, flagVVE: false }] }],
])('who cancels a payment is not told to make another one again where %s', (_, changement) => {
  const [versement, autre] = [{ idOpeInd: '1', montantBrutAbondement: 1000 }, SUIVANT].map((un) =>
    uneOperation({ ...SUIVANT, ...un }),
  );
  const lire = (autres: AutresVersements) => lireSuites(versement, { versements: autres });
  const autres = { ...ABONDE, versements: [autre] };
  expect([lire(autres), lire({ ...autres, ...changement })]).toEqual([['versement'], []]);
});

test.each([
  ['2025-12-29', ['ajout_perdu']],
  // It could not have been placed before January.
  ['2025-12-31', ['prime']],
])('who cancels a cheque of %s, whose top-up is that of its year', (dateDeLaDemande, suites) => {
  const reglements: Operation['reglements'] = [{ type: 'CHQIN', nomBeneficiaire: '', montant: 100 }];
  const instructions = [uneInstruction()];
  const cheque = uneOperation({ montantBrutAbondement: 100, dateDeLaDemande, reglements, instructions });
  expect(lireSuites(cheque, { versements: { ...ABONDE, versements: [cheque, uneOperation(PRIME)] } })).toEqual(suites);
});

test.each([
  ['2026-12-29', ['versement']],
  ['2026-12-30', ['ajout_perdu_annee']],
])(
  'who cancels a cheque on %s is told to make another one again while that counts for the same year, else what is lost',
  (jour, suites) => {
    vi.setSystemTime(new Date(`${jour}T10:00:00Z`));
    const reglements: Operation['reglements'] = [{ type: 'CHQIN', nomBeneficiaire: '', montant: 500 }];
    const [annule, autre] = [{ idOpeInd: '1', montantBrutAbondement: 500 }, {}].map((un) =>
      uneOperation({ ...SUIVANT, dateDeLaDemande: '2026-12-28', reglements, ...un }),
    );
    expect(lireSuites(annule, { versements: { ...ABONDE, versements: [autre] } })).toEqual(suites);
  },
);

test.each<[string, Partial<Operation>, string[]]>([
  ['a payment was made since', SUIVANT, ['versement_lettre']],
  ['a payment has earned as much for each euro', { ...SUIVANT, montantBrutAbondement: 500 }, []],
  ['a payment was made for a fund that earns nothing', { ...SUIVANT, instructions: [verse('106', 500)] }, []],
  ['another bonus was placed since', AUTRE, ['prime_lettre']],
  ['another one was placed in a fund that earns nothing', { ...AUTRE, instructions: [verse('106', 500)] }, []],
  ['another one earns where payments do not', { ...AUTRE, instructions: [verse('107', 500)] }, ['prime_lettre']],
  ['of another one nobody knows what it earns', { ...AUTRE, instructions: [verse('108', 500)] }, ['prime_lettre']],
  ['nothing else was', {}, []],
])('who erases the answer to a bonus where %s', (_, autre, suites) => {
  const prime = uneOperation({ ...PRIME, montantBrutAbondement: 500 });
  const versements = { ...ABONDE, versements: [prime, uneOperation(autre)] };
  expect(lireSuites(prime, { versements })).toEqual(suites);
});

test.each<[string, Partial<Operation> | undefined, string[]]>([
  ['a payment may gain by it', SUIVANT, ['choisir_avant']],
  ['another bonus may, until an earlier day', { ...AUTRE, operationCollective: PLUS_TOT }, ['choisir_avant']],
  ['another bonus may, as long as this one', AUTRE, []],
  ['nobody knows', undefined, ['choisir_avant_peut_etre']],
])('who changes the answer to a bonus is told to choose at once where it could be too late: %s', (_, autre, suites) => {
  const prime = uneOperation({ ...PRIME, montantBrutAbondement: 500 });
  const autres = autre && { versements: { ...ABONDE, versements: [uneOperation(autre)] } };
  expect(lireSuites(prime, autres ?? {}, {}, true)).toEqual(suites);
});

test('once a bonus is paid out, a payment is named that could earn what is left of the top-up', () => {
  const prime = uneOperation({ ...PRIME, instructions: [] });
  const lire = (montantBrutAbondement: number, ...proposes: Partial<VersementPropose>[]) => {
    const autres = { ...ABONDE, versements: [uneOperation({ ...SUIVANT, montantBrutAbondement })] };
    return isVersementLaisse(prime, autres, proposes as VersementPropose[]);
  };
  const propose = { typeDispositif: 'PEE', mtVersement: 1000, mtAbondement: 750 };
  expect([lire(250, propose), lire(500, propose), lire(0)]).toEqual([true, false, false]);
});
