import { type Plan } from '@app/core/dispositifs';
import { type Operation } from '@app/core/operation';
import { expect, test } from 'vitest';
import { type Evenement, getEnMouvement } from './en-mouvement';

const JOUR = '2027-01-06';
const versement = {
  type: 'SOUS',
  statut: 'VALIDE',
  datePrevComptaFCP: JOUR,
  instructions: [
    { idDispositif: 'PEE', montantNet: 100 },
    { idDispositif: 'PEE', montantNet: 30, dateVlReel: '2026-12-30' },
    { idDispositif: 'PER', montantNet: 20 },
  ],
} as Operation;

test.each([
  ['a payment that is being placed', {}, [[100, JOUR, 'appeler']]],
  ['one that comes too late for it', { datePrevComptaFCP: '2027-01-16' }, [[100, '2027-01-16', undefined]]],
  [
    'a cheque that has not come',
    {
      ...{ statut: 'FIN_SAISIE' as const, datePrevComptaFCP: undefined },
      reglements: [{ type: 'CHQIN' as const, nomBeneficiaire: '' }],
    },
    [[100, undefined, 'appeler']],
  ],
  ['one that is placed', { statut: 'CPTA' as const }, []],
  ['a bonus that waits for an answer', { casDeGestion: 'INT' as const, statut: 'EN_COURS' as const }, []],
  ['a bonus that will be placed', { casDeGestion: 'INT' as const }, [[100, JOUR, 'appeler']]],
])('an event that can be used once names new money that it would free: %s', (_, changes, attendu) => {
  const plans = [{ idDispositif: 'PEE' }] as Plan[];
  const operations = [{ ...versement, ...changes }];
  const lire = (evenement?: Evenement) =>
    getEnMouvement(operations, plans, new Date('2026-12-30'), undefined, evenement);
  const lus = lire({ plans, fin: new Date('2027-01-15') });
  expect(lus.map(({ montant, jour, suite }) => [montant, jour, suite])).toEqual(attendu);
  // An event without a last day can always wait. What is available anyway has nothing to do with it.
  expect([lire({ plans }).every(({ suite }) => suite === 'appeler'), lire()]).toEqual([true, []]);
});

test.each([
  ['can be placed on its last day', '2027-01-04', 'appeler'],
  ['can only be placed after it', '2027-01-03', undefined],
])('who has an event, and a cheque on its way, is told to wait where it %s', (_, fin, suite) => {
  const reglements = [{ type: 'CHQIN' as const, nomBeneficiaire: '' }];
  const cheque = { ...versement, statut: 'FIN_SAISIE' as const, datePrevComptaFCP: undefined, reglements };
  const plans = [{ idDispositif: 'PEE' }] as Plan[];
  const evenement = { plans, fin: new Date(fin) };
  const [lu] = getEnMouvement([cheque], plans, new Date('2026-12-30'), undefined, evenement);
  expect([lu.nom, lu.suite]).toEqual(['attendu', suite]);
});

test.each([
  ['is told to cancel, or it is locked until retirement', false, 'annuler'],
  ['needs no event then, once retired', true, 'sans_lui'],
])('who moves locked money to a plan for retirement %s', (_, flagRetraiteJustifiee, attendue) => {
  const ligne = { type: 'ARB', idFonds: 'A', nombreDeParts: 10, derniereVl: 10, montantNet: 100 };
  const instructions = [
    { ...ligne, indicateurArbitrage: 'Source', idDispositif: 'PEE', dateEcheance: '2030-06-01' },
    { ...ligne, indicateurArbitrage: 'Cible', idDispositif: 'PER', typeDispositif: 'PERCO' },
  ];
  const operation = { type: 'ARB', statut: 'FIN_SAISIE', operationAnnulable: true, instructions } as Operation;
  const plans = [{ idDispositif: 'PEE', positionsSalarieFondsDto: [] }] as unknown as Plan[];
  const epargnant = { flagRetraiteJustifiee };
  const lus = getEnMouvement([operation], plans, new Date('2026-12-30'), epargnant, { plans });
  expect(lus).toMatchObject([{ montant: 100, suite: attendue }]);
});

test.each([
  ['annuler_attendre', 0],
  ['annuler', 10],
])('locked money goes to a fund of the same plan: %s, where %s of its 10 parts are closed', (attendue, fermees) => {
  const ligne = { type: 'ARB', nombreDeParts: 10, derniereVl: 10, montantNet: 100, idDispositif: 'PEE' };
  const instructions = [
    { ...ligne, indicateurArbitrage: 'Source', idFonds: 'A', dateEcheance: '2030-06-01' },
    { ...ligne, indicateurArbitrage: 'Cible', idFonds: 'B' },
  ];
  const operation = {
    ...{ type: 'ARB', statut: 'FIN_SAISIE', operationAnnulable: true },
    ...{ datePrevComptaFCP: JOUR, instructions },
  } as Operation;
  const tenu = { idFonds: 'B', positionSalarieFondsEchDto: [{ nbParts: 10, nbPartsBloqueRachat: fermees }] };
  const plans = [{ idDispositif: 'PEE', positionsSalarieFondsDto: [tenu] }] as unknown as Plan[];
  const lus = getEnMouvement([operation], plans, new Date('2026-12-30'), undefined, { plans });
  expect(lus).toMatchObject([{ montant: 100, suite: attendue }]);
});

test.each([
  ['not sold yet', undefined],
  ['sold', '2027-01-04'],
])('of a switch that stands, an event frees what does not go to a closed fund: %s', (_, dateVlReel) => {
  const ligne = { type: 'ARB', nombreDeParts: 10, derniereVl: 10, montantNet: 100, idDispositif: 'PEE' };
  const achat = { ...ligne, indicateurArbitrage: 'Cible', nombreDeParts: undefined };
  const instructions = [
    { ...ligne, indicateurArbitrage: 'Source', idFonds: 'A', dateEcheance: '2030-06-01', dateVlReel },
    { ...achat, idFonds: 'B', montantNet: 60 },
    { ...achat, idFonds: 'C', montantNet: 40 },
  ];
  const operation = { type: 'ARB', statut: 'VALIDE', datePrevComptaFCP: JOUR, instructions } as Operation;
  const ferme = { idFonds: 'C', positionSalarieFondsEchDto: [{ nbParts: 10, nbPartsBloqueRachat: 10 }] };
  const plans = [{ idDispositif: 'PEE', positionsSalarieFondsDto: [ferme] }] as unknown as Plan[];
  const lus = getEnMouvement([operation], plans, new Date('2027-01-05'), undefined, { plans });
  expect(lus).toMatchObject([{ montant: 60, suite: 'attendre' }]);
});

test.each([
  ['the first of them is there in time', '2027-01-08', 'partie'],
  ['the first of them is there a day late', '2027-01-07', 'trop_tard'],
  ['none is', '2027-01-06', 'trop_tard'],
])('a switch that buys funds on several days, the last one after the event: %s', (_, fin, attendue) => {
  const ligne = { type: 'ARB', idFonds: 'A', nombreDeParts: 10, derniereVl: 10, montantNet: 100, idDispositif: 'PEE' };
  const achat = { ...ligne, indicateurArbitrage: 'Cible', nombreDeParts: undefined, montantNet: 50 };
  const instructions = [
    { ...ligne, indicateurArbitrage: 'Source', dateEcheance: '2030-06-01', dateVlReel: '2027-01-04' },
    { ...achat, dateVlExecution: '2027-01-07' },
    { ...achat, dateVlExecution: '2027-01-15' },
  ];
  const operation = { type: 'ARB', statut: 'VALIDE', datePrevComptaFCP: '2027-01-18', instructions } as Operation;
  const plans = [{ idDispositif: 'PEE', positionsSalarieFondsDto: [] }] as unknown as Plan[];
  const lus = getEnMouvement([operation], plans, new Date('2027-01-05'), undefined, { plans, fin: new Date(fin) });
  expect(lus).toMatchObject([{ montant: 100, suite: attendue }]);
});

test.each([
  ['one that frees that plan too can wait', [{ idDispositif: 'PEE' }, { idDispositif: 'PER' }], 'annuler_attendre'],
  ['another one has nothing to do with it', [{ idDispositif: 'PEE' }], undefined],
])('available money on its way to a plan that will lock it, and an event: %s', (_, liberes, attendue) => {
  const ligne = { type: 'ARB', idFonds: 'A', nombreDeParts: 10, derniereVl: 10, montantNet: 100 };
  const instructions = [
    { ...ligne, indicateurArbitrage: 'Source', idDispositif: 'PEE', dateEcheance: '2026-06-01' },
    { ...ligne, indicateurArbitrage: 'Cible', idDispositif: 'PER', typeDispositif: 'PERCO' },
  ];
  const operation = {
    type: 'ARB',
    statut: 'FIN_SAISIE',
    operationAnnulable: true,
    datePrevComptaFCP: JOUR,
    instructions,
  } as Operation;
  const plans = liberes.map((plan) => ({ ...plan, positionsSalarieFondsDto: [] })) as unknown as Plan[];
  const lus = getEnMouvement([operation], plans, new Date('2026-12-30'), undefined, { plans });
  expect(lus.map(({ montant, suite }) => [montant, suite])).toEqual(attendue ? [[100, attendue]] : []);
});

test.each<[string, { fin?: Date; idDispositif?: string; fermees?: number }, object[]]>([
  ['can wait for it', {}, [[100, 'attendre']]],
  ['has nothing to do with what comes too late', { fin: new Date('2027-01-05') }, []],
  ['has nothing to do with what stays there', { idDispositif: 'PEE' }, []],
  ['has nothing to do with what goes into a fund that is closed to withdrawals', { fermees: 5 }, []],
])('locked money leaves a plan that an event does not free, which %s', (_, cas, attendu) => {
  const { fin, idDispositif = 'PER', fermees } = cas;
  const ligne = { type: 'ARB', idFonds: 'A', nombreDeParts: 10, derniereVl: 10, montantNet: 100 };
  const instructions = [
    { ...ligne, indicateurArbitrage: 'Source', idDispositif: 'PEE', dateEcheance: '2030-06-01' },
    { ...ligne, indicateurArbitrage: 'Cible', idDispositif, typeDispositif: idDispositif === 'PER' ? 'PERCO' : 'PEE' },
  ];
  const operation = {
    ...{ type: 'ARB', statut: 'FIN_SAISIE', operationAnnulable: true },
    ...{ datePrevComptaFCP: JOUR, instructions },
  } as Operation;
  const fonds = { idFonds: 'A', positionSalarieFondsEchDto: [{ nbParts: 5, nbPartsBloqueRachat: fermees }] };
  const [pee, per] = ['PEE', 'PER'].map(
    (id) => ({ idDispositif: id, positionsSalarieFondsDto: id === 'PER' ? [fonds] : [] }) as unknown as Plan,
  );
  const evenement = { plans: [per], fin };
  const lus = getEnMouvement([operation], [pee, per], new Date('2026-12-30'), undefined, evenement);
  expect(lus.map(({ montant, suite }) => [montant, suite])).toEqual(attendu);
});

test.each([
  ['is named', {}, [[60, 'repondre_attendre']]],
  ['is not, once the letter waits for an answer again', { statut: 'EN_COURS' as const }, []],
  [
    'is named, also where the rest goes to a plan that it does not free',
    { idAutre: 'PER' },
    [[60, 'repondre_attendre']],
  ],
  [
    'is named, also where it comes from such a plan',
    { operationCollective: { idDispositif1: 'PEI', libelleFonds1: 'A', dateLimiteSaisieInternet: JOUR } },
    [[60, 'repondre_attendre']],
  ],
])('money that a letter will lock again, and an event that frees it then: %s', (_, changes, attendu) => {
  const fonds = {
    idFonds: 'A',
    libelleFonds: 'A',
    mtBrut: 100,
    mtBrutDispo: 100,
    nbParts: 10,
    positionSalarieFondsEchDto: [],
  };
  const plans = ['PEE', 'PEI'].map(
    (id) => ({ idDispositif: id, positionsSalarieFondsDto: [fonds] }) as unknown as Plan,
  );
  const operation = {
    type: 'ECHLEG',
    casDeGestion: 'ECHLEG',
    statut: 'FIN_SAISIE',
    operationAnnulable: true,
    datePrevComptaFCP: JOUR,
    operationCollective: { idDispositif1: 'PEE', libelleFonds1: 'A', dateLimiteSaisieInternet: JOUR },
    specifiqueEcheanceLegale: { nbPartsSource: 10, montantSource: 100 },
    montantBrutReinvesti: 60,
    montantBrutRegle: 40,
    instructions: [
      { type: 'REINV', indicateurArbitrage: 'Cible', idDispositif: 'PEE', montantNet: 60 },
      'idAutre' in changes
        ? { type: 'ARB', indicateurArbitrage: 'Cible', idDispositif: changes.idAutre, montantNet: 40 }
        : { type: 'RACH_TIT', idDispositif: 'PEE', montantNet: 40 },
    ],
    ...changes,
  } as Operation;
  const lus = getEnMouvement([operation], plans, new Date('2026-12-30'), undefined, { plans: [plans[0]] });
  expect(lus.map(({ montant, suite }) => [montant, suite])).toEqual(attendu);
});
