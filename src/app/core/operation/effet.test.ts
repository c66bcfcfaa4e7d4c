import { type Plan } from '../dispositifs';
import { afterEach, expect, test, vi } from 'vitest';
import { type EffetOrdre, type PartFonds } from '../flux/effet';
import { expectJuste, tirages } from '../flux/prevision.testing';
import { getSomme } from '../utils/money';
import { getEffet, getEffetPer, getSuivi, type Operation, type OperationPer, signer } from './';
import { type Reglement } from './operation.model';
import { GENRES, uneInstruction, uneOperation } from './operation.testing';

afterEach(() => vi.useRealTimers());

const getTotal = ({ arrivees = [] }: EffetOrdre, isPlace: boolean) =>
  getSomme(arrivees.filter(({ type }) => (type === 'place') === isPlace).map(({ montant }) => montant));

test.each(Object.entries(GENRES))('%s: every figure adds up, and is the one of the line', (genre, enregistrer) => {
  tirages(300, (tirer) => {
    const montant = getSomme([10, tirer(500_000) / 100]);
    const operation = uneOperation(enregistrer(tirer, montant));
    const effet = getEffet(operation);
    expectJuste({ montant, effet });
    expect(effet.depart?.montant).toBe(montant);
    const suivi = getSuivi(operation, {});
    expect(suivi.montant).toBe(genre === 'a withdrawal' ? getTotal(effet, false) : montant);
    expect(suivi.abondement || undefined).toBe(effet.ajout?.net);
  });
});

test.each<[string, Partial<Operation>, number | undefined]>([
  ['by a cheque that has not left', { reglements: [{ type: 'CHQOUT', nomBeneficiaire: '' }] }, undefined],
  ['by one that has', { reglements: [{ type: 'CHQOUT', nomBeneficiaire: '', dateEmission: '2026-03-02' }] }, 0],
  ['on an account', { reglements: [{ type: 'VIROUT', nomBeneficiaire: '' }] }, 0],
])('a bonus paid %s: no fee on record', (_, payee, frais) => {
  expect(getEffet(uneOperation({ casDeGestion: 'INT', frais: [], ...payee })).frais).toBe(frais);
});

const retrait = (poches: string[], changes: Partial<Operation> = {}): Partial<Operation> => ({
  type: 'RACH_AE',
  instructions: poches.map((naturePoche) => uneInstruction({ naturePoche })),
  ...changes,
});
const accident = { codeMotifDeblocage: 'INVALIDITE' };
const jours = (plans: Record<string, number>, cetNbJoursSaisi: number, cetNbJoursAbdSaisi = 0): Partial<Operation> => ({
  casDeGestion: 'VVENT',
  cetNbJoursSaisi,
  cetNbJoursAbdSaisi,
  instructions: Object.entries(plans).map(([typeDispositif, montantNet]) =>
    uneInstruction({ typeDispositif, libelleDispositifMetier: typeDispositif, montantNet }),
  ),
});
test.each<[string, Partial<Operation>, string?]>([
  ['a bonus that is paid out', { casDeGestion: 'INT', reglements: [{ type: 'VIROUT', nomBeneficiaire: '' }] }, 'prime'],
  ['a bonus that is placed', { casDeGestion: 'INT', reglements: [], instructions: [uneInstruction()] }],
  ['payments that were deducted', retrait(['VVNDF', 'VVDF', 'ES']), 'tout'],
  ['payments that were not', retrait(['ES', 'VVNDF']), 'gains'],
  ["the employer's money", retrait(['ES', 'CO'])],
  ['savings that an accident has released', retrait(['VVDF'], { ...accident, typeAvoirs: 'INDISPO' })],
  ['those that were available before it', retrait(['VVDF'], { ...accident, typeAvoirs: 'DISPO' }), 'tout'],
  ['savings that only move', { ...retrait(['VVDF']), type: 'ARB' }],
  ['more days for retirement than go untaxed', jours({ PERCO: 9, PEE: 3 }, 16), 'jours'],
  ["as many with the employer's", jours({ PERCO: 9 }, 9, 1.5), 'jours'],
  ['so many days over two plans', jours({ PERCO: 9, PEE: 9 }, 16)],
  ['such days for other savings', jours({ PEE: 9 }, 16)],
])(
  'the income tax is told also once it is recorded, and as it was signed on the confirmation: %s',
  (_, changes, dit) => {
    const effet = getEffet(uneOperation(changes));
    expect(effet.impots?.split('.').at(-1)).toBe(dit);
    expect(signer(effet, { depart: effet.depart, impots: 'signe' }).impots).toBe('signe');
  },
);

test('an early release has a day for its price only once its papers are there', () => {
  const liberer = (dateNumerisation?: string) =>
    getEffet(
      uneOperation({
        type: 'RACH_HE',
        typeAvoirs: 'INDISPO',
        statut: 'FIN_SAISIE',
        dateNumerisation,
        instructions: [uneInstruction({ dateVlExecution: '2999-01-04' })],
      }),
    );
  expect(liberer().dates?.vente).toBeUndefined();
  expect(liberer('2026-03-02').dates?.vente).toBe('2999-01-04');
});

const lettre = (dateLimiteRetourBO: string): Partial<Operation> => ({
  casDeGestion: 'INT',
  operationCollective: { idEntreprise: '501', nomEntreprise: 'Ateliers du Lac', dateLimiteRetourBO },
});

test.each<[string, Partial<Operation>, EffetOrdre['annulable']]>([
  ['a withdrawal', { type: 'RACH_AE' }, 'avant_vente'],
  [
    'a sale on two days',
    {
      type: 'RACH_AE',
      instructions: ['2999-01-08', '2999-01-04'].map((dateVlExecution, i) =>
        uneInstruction({ idFonds: String(i), nombreDeParts: 1, dateVlExecution }),
      ),
    },
    '2999-01-03',
  ],
  ['a payment', { type: 'SOUS', casDeGestion: 'VVIND' }, 'avant_achat'],
  ['a letter', lettre('2999-01-04'), '2999-01-04'],
  ['a letter of the past', lettre('2026-01-05'), undefined],
])('%s: until when it can be taken back, as long as it can', (_, operation, fin) => {
  expect(getEffet(uneOperation({ ...operation, operationAnnulable: true })).annulable).toBe(fin);
  // The confirmation keeps what was signed.
  expect(getEffet(uneOperation(operation))).not.toHaveProperty('annulable');
});

test.each<[string, string, object, EffetOrdre['annulable']]>([
  ['once', 'VVL', {}, 'non'],
  ['regularly', 'VVP', { echeancier: { codePeriodicite: 'M' } }, undefined],
  ['by the employer', 'ABD', {}, undefined],
])('a payment into a contract, %s', (_, codeTypeVersement, details, fin) => {
  const versement = { codeTypeVersement, codeStatutDemande: 'VAL', montantVersementBrut: 100, ...details };
  expect(getEffetPer({ versement } as OperationPer).annulable).toBe(fin);
});

/** The lines of an effect: what leaves, then what arrives, each with its funds. */
const dire = ({ depart, arrivees = [] }: EffetOrdre) =>
  [depart && { ...depart, fonds: depart.ventes }, ...(depart?.paiements ?? []), ...arrivees]
    .filter((ligne) => !!ligne)
    .map(({ type, montant, fonds = [] }: { type: string; montant: number; fonds?: readonly PartFonds[] }) =>
      [type, montant, ...fonds.map((un) => [un.montant, un.parts, un.part].find(Boolean))].filter(Boolean).join(' '),
    );

/** Half of it is paid out. */
const ECHUE: Partial<Operation> = {
  type: 'ECHLEG',
  casDeGestion: 'ECHLEG',
  statut: 'FIN_SAISIE',
  specifiqueEcheanceLegale: { montantSource: 1000 } as Operation['specifiqueEcheanceLegale'],
  instructions: [uneInstruction({ type: 'RACH_TIT', pourcentage: 50 })],
};

test.each<[string, Partial<Operation>, string[]]>([
  [
    'a transfer in parts',
    { type: 'TRSF', instructions: [uneInstruction({ indicateurArbitrage: 'Source', nombreDeParts: 20 })] },
    ['vente 20'],
  ],
  [
    'a withdrawal without its price',
    { type: 'RACH_AE', montantNetEstime: 90, instructions: [uneInstruction({ nombreDeParts: 3 })] },
    ['vente 3', 'compte 90'],
  ],
  [
    'a withdrawal to a notary, of which the employer pays back a part to the saver',
    {
      type: 'RACH_HE',
      codeMotifDeblocage: 'HA_RESIDENCE_PRINCIPALE',
      evenementMotifDto: { flagReglementTiers: true },
      montantNet: 90,
      reglements: [
        { type: 'ENTPAY', nomBeneficiaire: 'Ateliers du Lac', montant: 30 },
        { type: 'VIROUT', particularite: 'INDIV', nomBeneficiaire: 'Votre notaire', montant: 60 },
      ],
      instructions: [uneInstruction({ montantNet: 90 })],
    },
    ['vente 90 90', 'employeur 30', 'notaire 60'],
  ],
  [
    'a transfer from another account keeper, whatever its case',
    {
      type: 'TRSF',
      montantBrut: 100,
      reglements: [{ type: 'VIRIN', nomBeneficiaire: 'Épargne du Parc', montant: 100 }],
      instructions: [uneInstruction({ montantNet: 100 })],
    },
    ['ailleurs 100', 'place 100 100'],
  ],
  [
    'a transfer to another account keeper, whatever its case',
    {
      type: 'TRSF',
      montantBrut: 100,
      reglements: [{ type: 'VIROUT', nomBeneficiaire: 'Retraite du Port', montant: 100 }],
      instructions: [uneInstruction({ montantNet: 100 })],
    },
    ['vente 100 100', 'transfert 100'],
  ],
  [
    'a payment by cheque and by debit, of which the employer pays a part',
    {
      montantBrut: 250,
      reglements: [
        { type: 'CHQIN', nomBeneficiaire: 'Camille', montant: 120 },
        { type: 'PRELEV', nomBeneficiaire: 'Camille', montant: 100 },
        { type: 'PRELEV', particularite: 'ENTREPRISE', nomBeneficiaire: 'Ateliers du Lac', montant: 30 },
      ],
      instructions: [uneInstruction({ montantNet: 250 })],
    },
    ['apport 250', 'versement 120', 'prelevement 100', 'entreprise 30', 'place 250 250'],
  ],
  [
    'a payment whose cheque is on record without its amount',
    {
      montantBrut: 250,
      reglements: [{ type: 'CHQIN', nomBeneficiaire: 'Camille' }],
      instructions: [uneInstruction({ montantNet: 250 })],
    },
    ['versement 250', 'place 250 250'],
  ],
  [
    'a dividend that is paid out',
    {
      type: 'OST',
      montantNet: 12,
      reglements: [{ type: 'VIROUT', nomBeneficiaire: '', montant: 12 }],
      instructions: [uneInstruction({ montantNet: 12, nombreDeParts: 0 })],
    },
    ['compte 12'],
  ],
  ['savings that fall due, before they are settled', ECHUE, ['origine 1000', 'compte 500', 'garde 500']],
  [
    'savings that fall due, once their levies are known',
    { ...ECHUE, frais: [{ nomProduit: '', type: 'TAXES', montantTTC: 20 }] },
    ['origine 1000', 'compte 480', 'garde 500'],
  ],
  [
    'savings that fall due, whose settlement has no amount yet',
    { ...ECHUE, reglements: [{ type: 'VIROUT', nomBeneficiaire: '' }] },
    ['origine 1000', 'compte 500', 'garde 500'],
  ],
])('%s tells all that its record holds', (_, changes, expected) => {
  expect(dire(getEffet(uneOperation(changes)))).toEqual(expected);
});

test("a kind without a text is not named, a bonus is no payment, and a pocket without one is the employer's", () => {
  expect(getSuivi(uneOperation({ type: 'SOUS', casDeGestion: 'INT' }), {}).genre).toBe('suivi#genre.INT');
  const instructions = [uneInstruction({ naturePoche: 'NEUVE', montantNet: 100 })];
  const operation = uneOperation({ type: 'NEUF' as Operation['type'], instructions });
  expect(getSuivi(operation, {}).genre).toBe('suivi#genre.autre');
  expect(getEffet(operation).arrivees).toMatchObject([
    { type: 'place', notes: ['journal#ui.page.journal.op.dispo_pacte_ES'] },
  ]);
});

test.each([
  ['PER, versements de votre entreprise', 'PER, versements de votre entreprise', undefined],
  ['PER', 'PER', ['journal#ui.page.journal.op.dispo_pacte_ES']],
])('a pocket has the name of its record, %s, and only without one that of its kind', (nomExact, libelle, notes) => {
  const instructions = (['Source', 'Cible'] as const).map((indicateurArbitrage) =>
    uneInstruction({ idDispositif: 'P', naturePoche: 'ES', montantNet: 100, indicateurArbitrage }),
  );
  const plan = { idDispositif: 'P', nom: 'PER', nomExact, positionsSalarieFondsDto: [] } as unknown as Plan;
  const { depart, arrivees } = getEffet(uneOperation({ type: 'ARB', instructions }), [plan]);
  for (const { libelle: dit, notes: dites = [] } of [depart!, ...arrivees!])
    expect([dit, dites]).toEqual([libelle, notes ?? []]);
});

test('money that falls due and was left where it is goes into none of the funds that were offered', () => {
  const specifiqueEcheanceLegale = { montantSource: 1000, nbPartsSource: 30 } as Operation['specifiqueEcheanceLegale'];
  const instructions = [uneInstruction({ type: 'REINV', statut: 'EN_COURS' })];
  const operation = uneOperation({ type: 'ECHLEG', casDeGestion: 'ECHLEG', specifiqueEcheanceLegale, instructions });
  expect(getEffet({ ...operation, statut: 'OK' }).arrivees).toMatchObject([{ type: 'garde', montant: 1000 }]);
  // Where it went is not known, but that it did.
  const regle = { ...operation, statut: 'CPTA', montantBrutRegle: 700, montantBrutReinvesti: 300 } as const;
  expect(getEffet(regle).arrivees).toEqual([]);
});

const echeance = (limite: string) => ({
  operationCollective: { idEntreprise: '', nomEntreprise: '', dateLimiteRetourBO: limite },
});
const planifiee = (...jours: string[]): Partial<Operation> => ({
  ...echeance('2026-12-29'),
  instructions: jours.map((dateVlExecution) => uneInstruction({ montantNet: 100, dateVlExecution })),
});
test.each<[string, Partial<Operation>, string | number | undefined]>([
  ['before its deadline: from the price that is planned', planifiee('2027-01-04'), '2032-01-04'],
  ['before its deadline, without a planned day: for how long', echeance('2026-12-29'), 5],
  ['where its funds have their prices on several days: for how long', planifiee('2026-12-31', '2027-01-04'), 5],
  [
    'once it is placed: from its price, not from the day on which it is booked',
    {
      ...echeance('2026-12-29'),
      dateComptabilisation: '2027-01-04',
      instructions: [uneInstruction({ montantNet: 100, dateVlExecution: '2026-12-31', dateVlReel: '2026-12-31' })],
    },
    '2031-12-31',
  ],
  ['as far as its record tells', { datePrevComptaFCP: '2027-01-04' }, '2032-01-04'],
  [
    'a payment whose cheque has not come: for how long',
    { casDeGestion: undefined, statut: 'FIN_SAISIE', reglements: [{ type: 'CHQIN', nomBeneficiaire: '' }] },
    5,
  ],
  ['a payment without a day: for how long', { casDeGestion: undefined }, 5],
  ['a payment once it is placed', { casDeGestion: undefined, dateComptabilisation: '2026-12-31' }, '2031-12-31'],
  [
    'in a retirement plan that is new to the saver',
    { instructions: [uneInstruction({ idDispositif: '9', typeDispositif: 'PERCO', montantNet: 100 })] },
    'retraite',
  ],
  [
    'savings that fell due and are locked again',
    {
      type: 'ECHLEG',
      casDeGestion: 'ECHLEG',
      instructions: [uneInstruction({ type: 'REINV', montantNet: 100, dateVlReel: '2026-12-31' })],
    },
    '2031-12-31',
  ],
  [
    'the same, where only the plan tells its family',
    {
      type: 'ECHLEG',
      casDeGestion: 'ECHLEG',
      instructions: [
        uneInstruction({ type: 'REINV', typeDispositif: 'NEUF', montantNet: 100, dateVlReel: '2026-12-31' }),
      ],
    },
    '2031-12-31',
  ],
  ...(['PEE', 'PERCO'] as const).map((source): [string, Partial<Operation>, string | undefined] => [
    `a switch of a ${source} into a retirement plan`,
    {
      type: 'ARB',
      casDeGestion: undefined,
      instructions: [
        uneInstruction({ idDispositif: '8', typeDispositif: source, indicateurArbitrage: 'Source', montantNet: 100 }),
        uneInstruction({ idDispositif: '9', typeDispositif: 'PERCO', indicateurArbitrage: 'Cible', montantNet: 100 }),
      ],
    },
    source === 'PEE' ? 'retraite' : undefined,
  ]),
  ['never a day that has passed', { dateComptabilisation: '2019-03-04' }, undefined],
  ['savings that only move', { type: 'TRSF', casDeGestion: undefined, dateComptabilisation: '2026-12-31' }, undefined],
])('until when a plan locks new money, %s', (_, changes, blocage) => {
  const instructions = [uneInstruction({ montantNet: 100 })];
  const operation = uneOperation({ casDeGestion: 'INT', montantNet: 100, instructions, ...changes });
  const expectBlocage = (echeances: string[], attendu: typeof blocage) => {
    const positionSalarieFondsEchDto = echeances.map((dtEcheance) => ({ dtEcheance }));
    // Two employers may have plans of one name.
    const plans = ['6', '7'].map((idDispositif) => ({
      idDispositif,
      libelleDispositifMetier: 'PEE',
      typeDispositif: 'PEE',
      dureeBlocage: idDispositif === '7' ? 5 : 8,
      positionsSalarieFondsDto: [{ positionSalarieFondsEchDto }],
    }));
    const { arrivees } = getEffet(operation, plans as unknown as Plan[]);
    expect(arrivees).toHaveLength(1);
    expect(arrivees![0].blocage).toBe(attendu);
    expect(arrivees![0].notes).toEqual([]);
  };
  expectBlocage([], blocage);
  // A plan that frees money on several days of the year does not tell on which.
  expectBlocage(['2098-04-30', '2098-06-01'], /^\d/.test(`${blocage}`) ? 5 : blocage);
});

test.each([
  ['PEE', '2032-06-01'],
  ['PERCO', 'retraite'],
])('new money in a %s stays locked as its record tells, whatever the plan holds by now', (typeDispositif, blocage) => {
  const instructions = [uneInstruction({ montantNet: 100, dateEcheance: '2032-06-01T00:00:00.000Z' })];
  const operation = uneOperation({ casDeGestion: 'INT', montantNet: 100, instructions });
  for (const echeances of [[], ['2098-04-30', '2098-06-01']]) {
    const positionSalarieFondsEchDto = echeances.map((dtEcheance) => ({ dtEcheance }));
    const positionsSalarieFondsDto = [{ positionSalarieFondsEchDto }];
    const plans = [{ idDispositif: '7', typeDispositif, dureeBlocage: 5, positionsSalarieFondsDto }];
    expect(getEffet(operation, plans as unknown as Plan[]).arrivees).toMatchObject([{ blocage }]);
  }
});

test('savings that are locked again keep their day, whatever the letter pays out or moves besides', () => {
  const instructions = [
    uneInstruction({ type: 'REINV', montantNet: 600, dateEcheance: '2032-06-01T00:00:00.000Z' }),
    uneInstruction({ type: 'RACH_TIT', montantNet: 400, dateEcheance: '2026-06-01T00:00:00.000Z' }),
    uneInstruction({ type: 'ARB', idFonds: '102', montantNet: 200 }),
  ];
  const operation = uneOperation({ type: 'ECHLEG', casDeGestion: 'ECHLEG', instructions });
  const plans = [{ idDispositif: '7', typeDispositif: 'PEE', dureeBlocage: 5, positionsSalarieFondsDto: [] }];
  const { arrivees = [] } = getEffet(operation, plans as unknown as Plan[]);
  expect(arrivees.find(({ montant }) => montant === 600)?.blocage).toBe('2032-06-01');
});

test.each([
  ['2026-10-05', '2031-06-01', '2028-06-01'],
  ['2026-12-05', 5, '2028-06-01'],
  // Today that day would not be the plan's, in a month it would.
  ['2027-01-10', 5, '2028-07-20'],
])('a cheque that is awaited on %s is locked as it was told before: %s', (jour, blocage, dtEcheance) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${jour}T12:00Z`) });
  const positionsSalarieFondsDto = [{ positionSalarieFondsEchDto: [{ dtEcheance }] }];
  const plans = [{ idDispositif: '7', typeDispositif: 'PEE', dureeBlocage: 5, positionsSalarieFondsDto }];
  const operation = uneOperation({
    statut: 'FIN_SAISIE',
    montantNet: 100,
    reglements: [{ type: 'CHQIN', nomBeneficiaire: '' }],
    instructions: [uneInstruction({ montantNet: 100 })],
  });
  expect(getEffet(operation, plans as unknown as Plan[]).arrivees).toMatchObject([{ blocage }]);
});

test.each([
  ['new money', {}],
  ['savings from another kind of plan', { type: 'ECHLEG', casDeGestion: 'ECHLEG' }],
] as const)('a retirement plan locks %s no more once the saver has retired', (_, changes) => {
  const instructions = [uneInstruction({ idDispositif: '9', typeDispositif: 'PERCO', montantNet: 100 })];
  const operation = uneOperation({ casDeGestion: 'INT', montantNet: 100, instructions, ...changes });
  const plans = [{ idDispositif: '1' }] as Plan[];
  const blocages = [true, false].map(
    (flagRetraiteJustifiee) => getEffet(operation, plans, { flagRetraiteJustifiee }).arrivees![0].blocage,
  );
  expect(blocages).toEqual(['disponible', 'retraite']);
});

const TIERS: Partial<Operation> = {
  codeMotifDeblocage: 'HA_RESIDENCE_PRINCIPALE',
  evenementMotifDto: { flagReglementTiers: true },
};
test.each<[string, Pick<Reglement, 'type'> & Partial<Reglement>, Partial<Operation>, string]>([
  ['an account', { type: 'VIROUT', bban: '30004000' }, {}, 'compte: Jeanne, FR76 •••• 4000'],
  ['a cheque that has not left', { type: 'CHQOUT' }, {}, 'cheque: Jeanne, 2 RUE BASSE, 69003 LYON'],
  ['one that went to the address of that day', { type: 'CHQOUT', dateEmission: '2026-03-02' }, {}, 'cheque: Jeanne'],
  ['a notary', { type: 'VIROUT', bban: '30004000' }, TIERS, 'notaire: Jeanne, FR76 •••• 4000'],
  ['one whose account is still to come', { type: 'VIROUT' }, TIERS, 'notaire: Jeanne + compte_tiers'],
  ['another account keeper', { type: 'VIROUT' }, { type: 'TRSF' }, 'transfert: Jeanne'],
])('who is paid, by %s', (_, reglement, changes, attendu) => {
  const paye = { particularite: 'INDIV', nomBeneficiaire: 'Jeanne', iso: 'FR76', montant: 90, ...reglement };
  const operation = uneOperation({ type: 'RACH_HE', montantNet: 90, reglements: [paye], ...changes });
  const adressePrincipaleDto = { voie: '2 RUE BASSE', codePostal: '69003', ville: 'LYON', pays: 'FRANCE' };
  const [{ type, detail, notes }] = getEffet(operation, [], { adressePrincipaleDto }).arrivees!;
  const note = notes?.map((cle) => ` + ${cle.split('.').at(-1)}`).join('') ?? '';
  expect(`${type}: ${detail}${note}`.replaceAll('\u00a0', ' ')).toBe(attendu);
});

const versement = { montantVersementBrut: 300 } as OperationPer['versement'];
test('a contract payment without a net amount tells no costs', () => {
  expect(getEffetPer({ versement })).toMatchObject({ frais: undefined, arrivees: [{ montant: 300 }] });
});

test.each([
  ['a payment into a contract names the contract alone', 'versement', 'Contrat'],
  ['a switch in a contract names the part whose funds change', 'arbitrage', 'Contrat, Volontaires'],
])('%s', (_, ordre, attendu) => {
  const gestionFinanciere = { libelleCompartiment: 'Volontaires' };
  const listeSupportInvestissement = { supports: [{ nomSupport: 'Fonds', pourcentageSupport: 100 }] };
  const per = {
    infoContrat: { numeroContrat: 'CR' },
    [ordre]: { ...versement, gestionFinanciere, listeSupportInvestissement },
  };
  const plans = ['Obligatoires', 'Volontaires'].map((libelleDispositif) => {
    return { numeroContratPER: 'CR', libelleDispositif, nom: 'Contrat', nomExact: `Contrat, ${libelleDispositif}` };
  });
  const { arrivees } = getEffetPer(per as unknown as OperationPer, plans as Plan[]);
  expect(arrivees).toMatchObject([{ libelle: attendu }]);
});

test('a contract switch that is recorded in percent tells what is sold', () => {
  const [vendus, places] = [40, 100].map((pourcentageSupport) => ({
    supports: [{ nomSupport: 'Fonds', pourcentageSupport }],
  }));
  const arbitrage = { listeSupportDesinvestissement: vendus, listeSupportInvestissement: places };
  expect(dire(getEffetPer({ arbitrage } as OperationPer))).toEqual(['vente 40', 'place 100']);
});

test('two pockets of one plan take the same fund: each keeps the name and the lock under which it was signed', () => {
  const placer = (idDispositif: string, montantNet: number) =>
    uneInstruction({
      idDispositif,
      indicateurArbitrage: 'Cible',
      libelleDispositifMetier: 'PER collectif',
      montantNet,
    });
  const operation = uneOperation({
    type: 'ARB',
    montantBrut: 300,
    instructions: [
      uneInstruction({ indicateurArbitrage: 'Source', montantNet: 300 }),
      placer('8', 150),
      placer('9', 150),
    ],
  });
  const place = (idDispositif: string, libelle: string) =>
    ({ type: 'place', idDispositif, libelle, montant: 150, blocage: 'retraite', fonds: [] }) as const;
  const arrivees = [place('8', 'PER collectif, déduit'), place('9', 'PER collectif, non déduit')];
  const effet = signer(getEffet(operation), {
    depart: { type: 'vente', montant: 300, libelle: 'Monétaire' },
    arrivees,
  });
  expect(effet.arrivees).toMatchObject(arrivees.map(({ fonds: _, ...arrivee }) => arrivee));
});

test('a piloted plan keeps its profile beside free funds of the same name', () => {
  const placer = (modeDeGestion: 'Libre' | 'Piloté') =>
    uneInstruction({ indicateurArbitrage: 'Cible', idDispositif: modeDeGestion, modeDeGestion, montantNet: 150 });
  const vente = uneInstruction({ indicateurArbitrage: 'Source', montantNet: 300 });
  const operation = uneOperation({
    type: 'ARB',
    montantBrut: 300,
    instructions: [vente, placer('Libre'), placer('Piloté')],
  });
  const pilote = { type: 'place', idDispositif: 'Piloté', libelle: 'PEE', montant: 150, profil: 'Équilibré' } as const;
  const libre = { type: 'place', idDispositif: 'Libre', libelle: 'PEE', montant: 150, fonds: [] } as const;
  const effet = signer(getEffet(operation), {
    depart: { type: 'vente', montant: 300, libelle: 'Monétaire' },
    arrivees: [pilote, libre],
  });
  expect(effet.arrivees?.map(({ profil }) => profil)).toEqual([undefined, 'Équilibré']);
});

test('savings that are locked again, and that move, in one plan: each amount keeps its lock', () => {
  const signees = [100, 200, 100].map((montant, i) => ({
    type: 'place' as const,
    idDispositif: '7',
    libelle: `Ligne ${i}`,
    montant,
  }));
  const lues = [200, 100, 100].map((montant) => ({
    type: 'place' as const,
    idDispositif: '7',
    libelle: 'PEE',
    montant,
  }));
  const depart = { type: 'origine', montant: 400, libelle: '' } as const;
  const { arrivees } = signer({ depart, arrivees: lues }, { depart, arrivees: signees });
  expect(arrivees?.map(({ libelle }) => libelle)).toEqual(['Ligne 1', 'Ligne 0', 'Ligne 2']);
  // One line that the record tells in two.
  const [seule] = signer({ depart, arrivees: lues }, { depart, arrivees: [signees[0]] }).arrivees!.slice(-1);
  expect(seule.libelle).toBe('Ligne 0');
});

test('shares that were typed stay beside the euros on record, of a piloted plan and of funds', () => {
  const depart = { type: 'origine', montant: 100, libelle: '' } as const;
  const place = { type: 'place', libelle: 'PEE', montant: 50 } as const;
  const fonds = [{ idFonds: '101', libelleFonds: 'Monétaire', montant: 50 }];
  const lues = ['1', '2'].map((idDispositif) => ({ ...place, idDispositif, fonds }));
  const signees = [
    { ...place, idDispositif: '1', profil: 'Prudent', part: 50 },
    { ...place, idDispositif: '2', fonds: [{ ...fonds[0], part: 50 }] },
  ];
  expect(signer({ depart, arrivees: lues }, { depart, arrivees: signees }).arrivees).toEqual([
    { ...signees[0], fonds: undefined },
    signees[1],
  ]);
});

test('who is paid the same amount by the bank and by the employer is told both', () => {
  const depart = { type: 'vente', montant: 100, libelle: '' } as const;
  const payer = (type: 'compte' | 'employeur') => ({ type, montant: 50, libelle: '' });
  const signe = { depart, arrivees: [payer('compte'), payer('employeur')] };
  const { arrivees } = signer({ depart, arrivees: [payer('employeur'), payer('compte')] }, signe);
  expect(arrivees?.map(({ type }) => type)).toEqual(['employeur', 'compte']);
});

test('days without a daily rate stay as they were signed: their number, the rule and the lock of each plan', () => {
  const arrivee = { type: 'place', idDispositif: '7', libelle: 'PER', montant: 0, detail: '3 jours' } as const;
  const signe: EffetOrdre = { arrivees: [{ ...arrivee, mention: 'PACTE', blocage: 'retraite', fonds: [] }] };
  const placer = (montantNet?: number) =>
    uneOperation({
      casDeGestion: 'VVENT',
      montantNet,
      instructions: [uneInstruction({ type: 'SOUS', naturePoche: 'ES', montantNet, pourcentage: 100 })],
    });
  for (const montantNet of [undefined, 540]) {
    const { depart, arrivees } = signer(getEffet(placer(montantNet)), signe);
    expect(depart).toBeUndefined();
    expect(arrivees).toMatchObject([{ detail: '3 jours', mention: 'PACTE', blocage: 'retraite', montant: 0 }]);
    expect(arrivees![0].notes).toBeUndefined();
  }
});

test('where the record does not tell where the money goes, all stays as it was signed', () => {
  const signe: EffetOrdre = {
    depart: { type: 'vente', montant: 300, libelle: 'Monétaire' },
    arrivees: [{ type: 'place', montant: 300, libelle: 'PEE' }],
  };
  expect(signer(getEffet(uneOperation({ type: 'ARB', instructions: undefined })), signe)).toEqual(signe);
  expect(signer(getEffetPer({ arbitrage: {} } as OperationPer), signe)).toEqual(signe);
});

test.each<[string, (string | undefined)[], string[] | undefined]>([
  ['some dates of a fund', ['2026-01-01', '2999-01-01'], ['', '2999-01-01']],
  ['all of them', ['2026-01-01', '2999-01-01', '2999-06-01'], undefined],
  ['one that nobody tells', [undefined], undefined],
])('a switch tells the dates of what it sells: %s', (_cas, vendues, echeances) => {
  const operation = uneOperation({
    type: 'ARB',
    statut: 'FIN_SAISIE',
    instructions: vendues.map((dateEcheance) =>
      uneInstruction({ type: 'ARB', indicateurArbitrage: 'Source', idDispositif: '1', idFonds: 'F', dateEcheance }),
    ),
  });
  const positionSalarieFondsEchDto = [{}, { dtEcheance: '2999-01-01' }, { dtEcheance: '2999-06-01' }];
  const plan = { idDispositif: '1', positionsSalarieFondsDto: [{ idFonds: 'F', positionSalarieFondsEchDto }] };
  expect(getEffet(operation, [plan as unknown as Plan]).depart?.echeances).toEqual(echeances);
});
