import { expect, test, vi } from 'vitest';
import { type Plan, type PositionFonds } from '../dispositifs';
import { type Operation } from '../operation/operation.model';
import { type VersementProgramme } from '../versement/versement.service';
import { type RachatProgramme } from './rachat.model';
import { getNatureProgramme, isPartage, isVerse, limiterProgrammes } from './reste-programme';

const tenu = (nom: string, idEntreprise: string, mtBrut: number) =>
  ({
    idDispositif: nom + idEntreprise,
    idEntreprise,
    libelleDispositifMetier: nom,
    positionsSalarieFondsDto: [
      {
        idFonds: 'A',
        positionSalarieFondsEchDto: [
          { mtBrut, nbParts: 1 },
          { dtEcheance: '2100-01-01', mtBrut: 5000, nbParts: 1 },
        ],
      },
    ],
  }) as unknown as Plan;

const programme = {
  idEnt: '1',
  frequence: 'Mensuelle',
  montant: 100,
  montantRestant: 250,
  nombreOccurrencesDemande: 3,
  natureFiscale: 'RETRAITE_HVVDF',
  dateProchaineExecution: '2027-01-15',
  instructionsProgramme: [{ libelleDispositifMetier: 'PER' }],
} as unknown as RachatProgramme;

const ligne = (indicateurArbitrage?: 'Source' | 'Cible', changes = {}) => ({
  indicateurArbitrage,
  idDispositif: 'PER1',
  idFonds: 'A',
  typeDispositif: 'PERCO',
  nombreDeParts: 1,
  derniereVl: 130,
  montantNet: 200,
  dateEcheance: '2026-12-23',
  ...changes,
});
const vendue = ligne('Source', { dateVlReel: '2026-12-28' });
const arbitrage = (...instructions: object[]) => ({ type: 'ARB', statut: 'VALIDE', instructions }) as Operation;
const retrait = { type: 'RACH_AE', statut: 'VALIDE', typeAvoirs: 'DISPO', instructions: [ligne()] } as Operation;

test.each([
  ['all that is left', '1', 900, [], 250],
  ['what is available by now', '1', 130, [], 130],
  ['nothing', '1', 0, [], 0],
  ['nothing of what is asked for already', '1', 130, [retrait], 0],
  [
    "nothing of what moves to another employer's plan",
    '1',
    130,
    [{ ...arbitrage(ligne('Source'), ligne('Cible', { idDispositif: 'PER2' })), type: 'TRSF' as const }],
    0,
  ],
  ['nothing but what rounding leaves', '1', 130.03, [retrait], 0],
  ['what is to change funds there', '1', 130, [arbitrage(ligne('Source'), ligne('Cible'))], 130],
  [
    'what a retired saver pays in',
    '1',
    30,
    [{ ...arbitrage(ligne()), type: 'SOUS' as const, datePrevComptaFCP: '2027-01-04' }],
    230,
  ],
  ['what comes back', '1', 30, [arbitrage(vendue, ligne('Cible'))], 230],
  ['nothing of what moves to another plan', '1', 30, [arbitrage(vendue, ligne('Cible', { idDispositif: 'PEE1' }))], 30],
  ['nothing of a plan that is closed, and empty', '2', 130, [], 0],
  [
    'what comes back to it',
    '2',
    130,
    [{ ...arbitrage(vendue, ligne('Cible', { idDispositif: 'PER0', libelleDispositifMetier: 'PER' })), idEnt: '1' }],
    200,
  ],
])('other orders leave a regular withdrawal %s', (_, idEntreprise, disponible, operations, reste) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29T12:00Z') });
  // Another pocket of the plan is taxed otherwise, and not drawn on.
  const deduits = { ...tenu('PER', '1', 5000), idDispositif: 'VVDF', naturePoche: 'VVDF' };
  const plans = [tenu('PER', idEntreprise, disponible), deduits, tenu('PEE', '1', 5000), tenu('PER', '3', 5000)];
  const [limite] = limiterProgrammes([programme], plans, operations);
  expect([limite.montantRestant, limite.nombreOccurrencesDemande]).toEqual([reste, reste < 250 ? undefined : 3]);
  vi.useRealTimers();
});

test.each([
  ['while all of it changes funds', 0, '2027-01-15', '2027-02-15'],
  ['not where some of it stays', 30, '2027-01-15', '2027-01-15'],
  ['not where it is back the day before', 0, '2027-01-14', '2027-01-15'],
  ['for as long as that takes', 0, '2027-02-16', '2027-03-15'],
  ['without a day, while it waits for a price', 0, undefined, undefined],
  ['not where some of it does not wait', 30, undefined, '2027-01-15'],
])('a month is left out %s', (_, disponible, datePrevComptaFCP, prochaine) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29T12:00Z') });
  const plans = [tenu('PER', '1', disponible)];
  const operations = [{ ...arbitrage(vendue, ligne('Cible')), datePrevComptaFCP }];
  expect(limiterProgrammes([programme], plans, operations)[0]).toMatchObject({
    dateProchaineExecution: prochaine,
    isEnAttente: !prochaine,
    montantRestant: 200 + disponible,
  });
  vi.useRealTimers();
});

test.each<[string, Partial<RachatProgramme>, number, number, string | undefined]>([
  ['the rest makes one more', {}, 250, 0, '2026-05-15'],
  ['exact amounts make none', { montant: 100.1 }, 300.3, 0, '2026-05-15'],
  ['a small rest goes with the last one', {}, 209, 0, '2026-04-15'],
  ['what falls due on its way is paid too', {}, 250, 100, '2026-06-15'],
  ['what falls due too late is not', {}, 100, 100, '2026-03-16'],
  [
    'six are left of thirty',
    { montantRestant: 60.3, montant: 10.05, nombreOccurrencesDemande: 30 },
    900,
    0,
    '2026-08-17',
  ],
  [
    'five are left of eight, each quarter',
    { montantRestant: 500, frequence: 'Trimestrielle', nombreOccurrencesDemande: 8 },
    900,
    0,
    '2027-03-15',
  ],
  [
    'less than one is left of a counted one',
    { montantRestant: 40, nombreOccurrencesDemande: 12 },
    900,
    0,
    '2026-03-16',
  ],
  ['there is not enough for all of them', { montantRestant: 900, nombreOccurrencesDemande: 9 }, 150, 0, '2026-04-15'],
  [
    'a smaller one is one of its number',
    { montantRestant: 300, nombreOccurrencesDemande: 8, nombreRachatsGeneres: 5 },
    150,
    200,
    '2026-05-15',
  ],
  ['nothing is left', {}, 0, 0, undefined],
])('the last regular withdrawal: %s', (_, changes, mtBrut, echu, dernier) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T12:00Z') });
  const plan = tenu('PER', '1', mtBrut);
  plan.positionsSalarieFondsDto[0].positionSalarieFondsEchDto.push({
    dtEcheance: '2026-05-01',
    mtBrut: echu,
    nbParts: 1,
  });
  const sansFin = { ...programme, nombreOccurrencesDemande: undefined, dateProchaineExecution: '2026-03-16' };
  expect(limiterProgrammes([{ ...sansFin, ...changes }], [plan], [])[0].dernier).toBe(dernier);
  vi.useRealTimers();
});

test.each([
  [900, { montantRestant: 250, dateProchaineExecution: '2027-01-15', prochainMontant: 100, dernier: undefined }],
  [0, { montantRestant: 0, dateProchaineExecution: undefined }],
])('in a rhythm that nobody knows, with %s € held, only the next payment is told', (mtBrut, attendu) => {
  const autre = { ...programme, frequence: 'Bimestrielle' as 'Mensuelle' };
  expect(limiterProgrammes([autre], [tenu('PER', '1', mtBrut)], [])[0]).toMatchObject(attendu);
});

test.each<[string, Partial<Operation>, object, boolean]>([
  ['may take some of it', {}, {}, true],
  ['leaves enough', {}, { montantRestant: 100 }, false],
  ['draws on another plan', {}, { instructionsProgramme: [{ libelleDispositifMetier: 'PEE' }] }, false],
  [
    'pays out nothing by itself',
    { operationCollective: { optionDefautEcheanceLegale: 'MAINT_DISPO' } as never },
    {},
    false,
  ],
  ['is answered', { statut: 'FIN_SAISIE', montantBrutArbitre: 150 }, {}, false],
])('a letter pays out 150 € of 250 €, and %s', (_, reponse, changes, isSelonCourrier) => {
  const plan = tenu('PER', '1', 250);
  plan.positionsSalarieFondsDto[0].libelleFonds = 'Monétaire';
  const lettre = {
    type: 'ECHLEG',
    casDeGestion: 'ECHLEG',
    statut: 'EN_COURS',
    specifiqueEcheanceLegale: { montantSource: 150, nbPartsSource: 0.6 },
    instructions: [ligne('Cible')],
    ...reponse,
    operationCollective: {
      idDispositif1: 'PER1',
      libelleFonds1: 'Monétaire',
      optionDefautEcheanceLegale: 'REMB',
      ...reponse.operationCollective,
    },
  } as Operation;
  const plans = [plan, tenu('PEE', '1', 250)];
  const [limite] = limiterProgrammes([{ ...programme, ...changes }], plans, [lettre]);
  expect(limite.isSelonCourrier).toBe(isSelonCourrier);
});

test('while the plans are not known, the record says what is left', () => {
  expect(limiterProgrammes([programme], undefined, [])[0].montantRestant).toBe(250);
});

test('an empty retirement plan frees the locked savings that move there', () => {
  const vide = { ...tenu('PER', '1', 0), typeDispositif: 'PERCO', positionsSalarieFondsDto: [] } as unknown as Plan;
  const bloquee = { ...vendue, idDispositif: 'PEE1', dateEcheance: '2099-06-01' };
  const operations = [{ ...arbitrage(bloquee, ligne('Cible')), datePrevComptaFCP: '2027-01-04' }];
  expect(limiterProgrammes([programme], [vide, tenu('PEE', '1', 0)], operations)[0].montantRestant).toBe(200);
});

test('a record without its next day tells what is there now', () => {
  const sansJour = { ...programme, dateProchaineExecution: undefined } as unknown as RachatProgramme;
  expect(limiterProgrammes([sansJour], [tenu('PER', '1', 130)], [])[0].montantRestant).toBe(130);
});

test('retirement savings say what they are taxed as', () => {
  expect(['RETRAITE_HVVDF', 'RETRAITE', 'COURT_TERME', undefined].map(getNatureProgramme)).toEqual([
    'HVVDF',
    'RETRAITE',
    undefined,
    undefined,
  ]);
});

test.each([
  ['the same plan', 'COURT_TERME', ['PER'], true],
  ['another pocket of it', 'RETRAITE_VVDF', ['PER'], false],
  ['another plan', 'COURT_TERME', ['PEE'], false],
  ['both', 'COURT_TERME', ['PEE', 'PER'], true],
])('a regular withdrawal from %s shares its money: %s', (_, natureFiscale, noms, isCommune) => {
  const plans = [tenu('PER', '1', 100), { ...tenu('PER', '1', 100), naturePoche: 'VVDF' }, tenu('PEE', '1', 100)];
  const instructionsProgramme = noms.map((libelleDispositifMetier) => ({ libelleDispositifMetier }));
  const autre = { ...programme, natureFiscale, instructionsProgramme };
  expect([isPartage(programme, [programme], plans), isPartage(programme, [programme, autre], plans)]).toEqual([
    false,
    isCommune,
  ]);
});

test.each([
  ['the plan', { idDispositif: 'PER1' }, true],
  ['another plan', { idDispositif: 'PEE1' }, false],
  ['both', { idDispositif: 'PEE1', vvpInstruction: [{ idDispositif: 'PEE1' }, { idDispositif: 'PER1' }] }, true],
  [
    'a fund of the plan that is closed',
    { idDispositif: 'PER1', vvpInstruction: [{ idDispositif: 'PER1', nomFonds: 'Fermé' }] },
    false,
  ],
  ['the plan, and a closed one', { idDispositif: 'PER1', vvpInstruction: [{ idDispositif: 'PER2' }] }, false],
])('a regular withdrawal will draw on regular payments into %s: %s', (_, versement, isPris) => {
  const ferme = { ...tenu('PER', '2', 100), flagDispositifSousAutorise: false };
  const fonds = { libelleFonds: 'Fermé', vvautoriseC: false } as PositionFonds;
  const plans = [{ ...tenu('PER', '1', 0), positionsSalarieFondsDto: [fonds] }, tenu('PEE', '1', 100), ferme];
  expect(isVerse(programme, plans, [versement as VersementProgramme])).toBe(isPris);
});

test.each([
  ['as long as it goes on', { dureeBlocage: 5 }, '2040-01-15', false, true],
  ['longer than it goes on', { dureeBlocage: 5 }, '2028-01-15', false, false],
  ['until retirement', { typeDispositif: 'PERCO' }, '2040-01-15', false, false],
  ['no more', { typeDispositif: 'PERCO' }, '2028-01-15', true, true],
  ['nobody knows how long', {}, '2028-01-15', false, true],
])('regular payments that are locked %s', (_, nature, fin, flagRetraiteJustifiee, isPris) => {
  const plans = [{ ...tenu('PER', '1', 100), ...nature } as Plan];
  const versements = [{ idDispositif: 'PER1' } as VersementProgramme];
  expect(isVerse({ ...programme, fin }, plans, versements, { flagRetraiteJustifiee })).toBe(isPris);
});

test.each([
  ['before', '2027-01-13', true],
  ['on the day on which', '2027-01-14', false],
])('a regular payment that is placed %s nothing is found keeps a regular withdrawal going', (_, prix, isPris) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29T12:00Z') });
  const plans = [tenu('PER', '1', 0)];
  const versements = [{ idDispositif: 'PER1', dateProchainInvestissement: prix } as VersementProgramme];
  expect(isVerse(limiterProgrammes([programme], plans, [])[0], plans, versements)).toBe(isPris);
  vi.useRealTimers();
});

test('until nothing is left takes all that can be withdrawn by now, and what comes on the same day finds the rest', () => {
  const sansFin = { ...programme, montant: 300, nombreOccurrencesDemande: undefined };
  const plan = tenu('PER', '1', 350);
  const [fonds] = plan.positionsSalarieFondsDto;
  const fermees = [{ mtBrut: 900, nbParts: 9, nbPartsBloqueRachat: 9 }];
  const plans = [
    { ...plan, positionsSalarieFondsDto: [fonds, { ...fonds, idFonds: 'B', positionSalarieFondsEchDto: fermees }] },
  ];
  // What is closed to withdrawals may still change funds.
  const sortie = arbitrage(ligne('Source', { idFonds: 'B' }), ligne('Cible', { idDispositif: 'PEE1' }));
  const autre = { ...sansFin, dateProchaineExecution: '2027-02-15' };
  const limites = limiterProgrammes([sansFin, { ...sansFin }, { ...sansFin }, autre], plans, [sortie]);
  expect(limites.map(({ montantRestant, prochainMontant }) => [montantRestant, prochainMontant])).toEqual([
    [300, 300],
    [50, 50],
    [0, 0],
    [0, 0],
  ]);
});

test.each([
  ['what is there', [], [2, 140, true]],
  ['what comes into the open one', [arbitrage(vendue, ligne('Cible'))], [3, 250, false]],
  ['what comes into the closed one', [arbitrage(vendue, ligne('Cible', { idFonds: 'B' }))], [2, 250, true]],
])('beside a fund that is closed to withdrawals, they wait for no more than %s', (_, operations, attendu) => {
  const plan = tenu('PER', '1', 130);
  const ferme = { idFonds: 'B', positionSalarieFondsEchDto: [{ mtBrut: 10, nbParts: 1, nbPartsBloqueRachat: 1 }] };
  const plans = [{ ...plan, positionsSalarieFondsDto: [...plan.positionsSalarieFondsDto, ferme] }] as Plan[];
  const [{ nombreRestant, montantRestant, isFerme }] = limiterProgrammes([programme], plans, operations);
  expect([nombreRestant, montantRestant, isFerme]).toEqual(attendu);
});

test('what moves into a fund that is closed to withdrawals waits there', () => {
  const ferme = {
    idFonds: 'B',
    positionSalarieFondsEchDto: [{ dtEcheance: '2100-01-01', mtBrut: 10, nbParts: 1, nbPartsBloqueRachat: 1 }],
  };
  const plan = tenu('PER', '1', 0);
  const plans = [{ ...plan, positionsSalarieFondsDto: [...plan.positionsSalarieFondsDto, ferme] }] as Plan[];
  const attendre = (idFonds: string) =>
    limiterProgrammes([programme], plans, [arbitrage(vendue, ligne('Cible', { idFonds }))])[0];
  expect([attendre('A'), attendre('B')]).toMatchObject([
    { nombreRestant: 2, isFerme: false },
    { nombreRestant: 0, isFerme: true, montantRestant: 200 },
  ]);
});

test('a fund that is bought earlier is there earlier', () => {
  const achats = ['2027-01-13', '2027-01-14'].map((dateVlExecution) =>
    ligne('Cible', { montantNet: 100, dateVlExecution }),
  );
  const operations = [{ ...arbitrage(vendue, ...achats), datePrevComptaFCP: '2027-01-15' }];
  const sansFin = { ...programme, montant: 150, nombreOccurrencesDemande: undefined };
  expect(limiterProgrammes([sansFin], [tenu('PER', '1', 0)], operations)[0]).toMatchObject({
    prochainMontant: 100,
    montantRestant: 200,
  });
});
