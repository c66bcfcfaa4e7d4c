/*
 * Runs payments on a copy of a fixture saver and checks what they leave behind: net amounts, fees,
 * the employer's top-up, dates and statuses. Payments into savings plans go through payer, which
 * calls verser and hands back the stored operation; payments into the contract go through
 * verserPer. Tests about dates fix the clock first, then let days go by with passer or vivre on
 * the same saver object. All of this changes saver in place, so expected values come from SAVERS,
 * from literals or from a copy made beforehand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LigneVersement, ModeReglement } from '../../src/app/core/versement/versement.service.ts';
import { abonder, getOriginesVersees } from '../argent/abondement.ts';
import { fraisPer } from '../argent/frais.ts';
import { somme, valeurOf } from '../argent/portefeuille.ts';
import { setAvance } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';
import { SAVERS } from '../savers/index.ts';
import { conclure, passer } from '../vie.testing.ts';
import { vivre } from '../vie.ts';
import { compartimentOf } from './arbitrages-per.ts';
import { annuler, operationOf } from './ordres.ts';
import { conclurePer, initier, verserPer } from './versements-per.ts';
import { fraisOf, verser } from './versements.ts';

let saver: Saver;
// A deep copy for each test: payments change the saver in place, and several tests compare the
// result with SAVERS, which would prove nothing if both were one object.
beforeEach(() => void (saver = structuredClone(SAVERS['80123456'])));
afterEach(() => void vi.useRealTimers());

const [PEE, VVDF, VVNDF] = ['9301', '9302', '9303'];
const ligne = (idDispositif: string, idFonds: string, valeur: number): LigneVersement => ({
  idDispositif,
  idFonds,
  valeur,
});
/**
 * The total is summed from the lines and a frequency is given just when programme is true, since
 * verser refuses a total that differs or a rhythm that doesn't match. It returns the operation the
 * saver holds, not the short answer of verser, so that fees and net lines can be read.
 */
function payer(instructions: LigneVersement[], typeReglement: ModeReglement = 'PRELEV', programme = false) {
  const { id } = saver.individu;
  const montant = somme(instructions.map(({ valeur }) => valeur));
  const codeFrequence = programme ? ('Mensuelle' as const) : undefined;
  const versement = { idInd: id, idUser: id, idEnt: '501', valType: 'montant' as const, typeReglement, montant };
  const { idOpeInd } = verser(saver, { ...versement, instructions, codeFrequence }, programme);
  return operationOf(saver, idOpeInd);
}
/**
 * VV marks what the saver paid and ABD what the employer added. The ABD lines come last because
 * they are bought after the others.
 */
const placements = ({ instructions = [] }: ReturnType<typeof payer>) =>
  instructions.map(({ idDispositif, origineAvoirs, montantNet }) => [idDispositif, origineAvoirs, montantNet]);

test('a top-up counts all lines together, whatever their order, and follows their amounts', () => {
  // At the end of December they would earn next year's.
  vi.useFakeTimers({ now: Date.parse('2027-03-10T09:00:00Z') });
  const lignes = [ligne(PEE, '101', 600), ligne(PEE, '103', 400), ligne(PEE, '106', 50)];
  const ajout = abonder(saver, lignes);
  // Levies take 55.29 of the 570, which leaves 514.71. That is shared 600 to 400, so 308.83 and
  // 205.88, and the line of 50 gets nothing.
  expect([ajout.mtAbondementBrut, ajout.mtAbondementNet]).toEqual([570, 514.71]);
  const nets = ajout.listeAbondementSimulationDetails.map(({ mtAbondementNet }) => mtAbondementNet);
  expect(nets).toEqual([308.83, 205.88, 0]);
  // abonder just computes: nothing was consumed by the first call, so the same saver can be asked
  // again.
  expect(abonder(saver, [...lignes].reverse()).mtAbondementBrut).toBe(570);
});

test('each plan pays the fee that was told for it, and what is left is invested', () => {
  const lignes = [ligne(VVDF, '101', 0.25), ligne(VVDF, '102', 0.25), ligne(VVNDF, '102', 0.5), ligne(PEE, '101', 10)];
  const parPlan = [lignes.slice(0, 2), lignes.slice(2, 3), lignes.slice(3)].map((plan) =>
    somme(fraisOf(saver, plan).map(({ montantTTC }) => montantTTC)),
  );
  // The two VVDF lines are charged together: 0.50 costs 0.01, and the 0.49 left is shared as 0.25
  // and 0.24.
  expect(parPlan).toEqual([0.01, 0.01, 0]);
  const operation = payer(lignes);
  expect([operation.montantBrut, operation.montantNet, operation.montantNetAbondement]).toEqual([11, 10.98, 9.03]);
  // The rest after all fees and levies is placed.
  const couts = (operation.frais ?? []).map(({ montantTTC }) => -montantTTC);
  const places = placements(operation).map(([, , montant]) => Number(montant));
  // 11 paid and 10 added, less 0.02 of fees and 0.97 of levies, make 20.01, which is also the sum
  // of the five lines placed.
  expect(somme([11, operation.montantBrutAbondement!, ...couts])).toBe(somme(places));
  expect(placements(operation)).toEqual([
    [VVDF, 'VV', 0.25],
    [VVDF, 'VV', 0.24],
    [VVNDF, 'VV', 0.49],
    [PEE, 'VV', 10],
    [PEE, 'ABD', 9.03],
  ]);
});

test('an insured plan costs what its contract says', () => {
  Object.assign(
    saver.plans.find(({ idDispositif }) => idDispositif === VVDF)!,
    { typeGestionnaire: 'ASSURANCE' },
  );
  // The expected fee is asked of fraisPer instead of being written as a number, so the test checks
  // which rule applies and not its rate.
  const [{ montantTTC }] = fraisOf(saver, [ligne(VVDF, '102', 500)]);
  expect(montantTTC).toBe(fraisPer(500).montantFraisVersement);
});

test('a payment that comes back earns no top-up', () => {
  // With programme true, abonder receives an empty list: no ABD line is bought and the allowance
  // stays as it was.
  expect(placements(payer([ligne(PEE, '101', 100)], 'PRELEV', true))).toEqual([[PEE, 'VV', 100]]);
  expect(saver.abondement).toEqual(SAVERS['80123456'].abondement);
});

test("a payment that is booked in January earns that year's top-up", () => {
  saver.abondement = { percu: 900, restant: 100 };
  const ajouts = ['2026-12-29', '2026-12-30', '2026-12-31', '2027-01-05'].map((jour) => {
    vi.useFakeTimers({ now: Date.parse(`${jour}T09:00:00Z`) });
    // Brings the saver up to the day just set; it has to run before the payment reads the
    // allowance.
    vivre(saver);
    return payer([ligne(PEE, '101', 1200)]).montantBrutAbondement;
  });
  // On 29 December the 100 left of the old year is earned. From the 30th payments draw on the next
  // year's 1000: 1200 earns 850, the following one gets the last 150, and 5 January finds nothing.
  expect(ajouts).toEqual([100, 850, 150, 0]);
  expect(saver.abondement).toEqual({ percu: 1000, restant: 0 });
});

test.each([
  { envoye: '2026-12-10', suivant: 750 },
  // Whatever is sent then is placed in January.
  { envoye: '2026-12-30', suivant: 400 },
])('the top-up of a cheque sent on $envoye counts in one year alone', ({ envoye, suivant }) => {
  saver.abondement = { percu: 0, restant: 1000 };
  vi.useFakeTimers({ now: Date.parse(`${envoye}T09:00:00Z`) });
  vivre(saver);
  const cheque = payer([ligne(PEE, '101', 700)], 'CHQIN');
  vi.setSystemTime('2027-01-04T09:00:00Z');
  vivre(saver);
  const payes = [cheque, payer([ligne(PEE, '101', 1000)])].map(({ montantBrutAbondement }) => montantBrutAbondement);
  // The cheque of 700 earns 600. Sent on the 10th, it draws on 2026, and 1000 paid in January
  // earns its full 750. Sent on the 30th, it has already taken 600 of 2027's 1000, which leaves
  // 400.
  expect(payes).toEqual([600, suivant]);
  annuler(saver, cheque);
  // The 600 goes back to the year it came from: in the first case January's figures don't move, in
  // the second percu falls from 1000 to 400.
  expect(saver.abondement).toEqual({ percu: suivant, restant: 1000 - suivant });
});

test("what a cheque of December brings of last year's top-up is told once it has come", () => {
  saver.abondement = { percu: 0, restant: 1000 };
  vi.useFakeTimers({ now: Date.parse('2026-12-28T09:00:00Z') });
  payer([ligne(PEE, '101', 200)], 'CHQIN');
  // The days add up: 31 December, when the cheque has not come yet, then 20 January, then the same
  // day a year later, when the top-up no longer belongs to the current year.
  const verses = [3, 20, 365].map((jours) => {
    passer(saver, jours);
    return getOriginesVersees(saver, PEE).map(({ montantBrut }) => montantBrut);
  });
  // The afterEach hook restores the timers but not the days that passer has added. Clearing them
  // before the expectations keeps a failing one from shifting the date of later tests.
  setAvance(0);
  expect(verses).toEqual([[], [200], []]);
  const place = saver.evenements!.find(({ codeProduit }) => codeProduit === 'EVT-OPE-SOUS-COMPTA-AJOUT');
  expect(JSON.parse(place!.data!)).toEqual({ MT_NET: 200, MT_AJOUT: 180.6 });
});

test('what an employer has added this year is, to the cent, what each payment was promised', () => {
  saver.abondement = { percu: 0, restant: 1000 };
  vi.useFakeTimers({ now: Date.parse('2027-03-10T09:00:00Z') });
  for (const montant of [100.05, 100.05]) payer([ligne(PEE, '101', montant)]);
  passer(saver, 20);
  setAvance(0);
  // Each 100.05 leaves 90.35 after levies, so two make 180.70. Levies taken from the sum of 200.10
  // would leave 180.69.
  expect(getOriginesVersees(saver, PEE)).toMatchObject([{ montantBrut: 200.1, montantNet: 180.7 }]);
});

test('a payment given up gives the top-up back', () => {
  annuler(saver, payer([ligne(PEE, '101', 100)], 'CBQIN'));
  // Both percu and restant have to return to their first values, as the whole object is compared.
  expect(saver.abondement).toEqual(SAVERS['80123456'].abondement);
});

test('a card that has not paid by the next open day ends the payment, and the top-up can be earned again', () => {
  // A Friday.
  vi.useFakeTimers({ now: Date.parse('2027-03-12T09:00:00Z') });
  const versement = { montantVersement: 100, codeTypeVersement: 'VVL', typeReglement: 'CBQIN' } as const;
  verserPer(saver, { contrat: '7002', affilie: 'A-552' }, versement, {});
  const operation = payer([ligne(PEE, '101', 100)], 'CBQIN');
  // Two days lead to Sunday, when both payments still wait, and one more to Monday. The operation
  // is not fetched again, so its status has to change on the same object.
  const statuts = [2, 1].map((jours) => {
    passer(saver, jours);
    return [operation.statut, saver.operationsPer![0].versement!.codeStatutDemande];
  });
  setAvance(0);
  expect(statuts).toEqual([
    ['FIN_SAISIE', 'FIN_SAISIE'],
    ['ANNULE', 'ANNULE'],
  ]);
  // No order may remain either, or the cancelled payment could still be placed.
  expect([saver.ordres, saver.abondement]).toEqual([{}, SAVERS['80123456'].abondement]);
});

test.each([
  ['VVNDF', 'N', ['VVDF', 'VVNDF']],
  ['VVNDF', 'N', ['CO', 'VVDF']],
  ['VVDF', 'O', ['CO', 'VVNDF']],
])('a payment goes into the %s compartment (deducted: %s), and the contract holds %j', (voulue, deductible, poches) => {
  const contrat = { contrat: '7002', affilie: 'A-552' };
  const modele = saver.plans.find(({ idContratPER }) => idContratPER === contrat.contrat)!;
  // Replaces the whole list, so that the contract holds just the compartments of this case, each
  // with its own code.
  saver.plans = poches.map((naturePoche, i) => ({
    ...modele,
    idDispositif: naturePoche,
    codePocheEpargneRetraite: `C${i + 1}`,
    naturePoche,
    avoirs: [],
  }));
  initier(saver, contrat, deductible);
  // Starting a payment must not open the missing compartment by itself.
  expect(saver.plans).toHaveLength(2);
  const versement = { montantVersement: 100, codeTypeVersement: 'VVL', typeReglement: 'CBQIN' } as const;
  for (let fois = 0; fois < 2; fois++) {
    verserPer(saver, contrat, versement, { deductible });
    conclurePer(saver, saver.operationsPer![0], true);
  }
  conclure(saver);
  const tenues = saver.plans.filter(({ avoirs }) => avoirs.length);
  // Each payment of 100 leaves 98, and both end up in one compartment: the second must not open
  // another.
  expect(tenues.map(({ naturePoche, avoirs }) => [naturePoche, valeurOf(avoirs)])).toEqual([[voulue, 196]]);
  const { codePocheEpargneRetraite = '' } = tenues[0];
  // toBe asks for the very same object, so the code of a compartment has to lead back to it
  // without ambiguity.
  expect(compartimentOf(saver, { id: '7002', affilie: 'A-552' }, codePocheEpargneRetraite)).toBe(tenues[0]);
});

test('a regular payment is placed on the day that was told, also where its fund has no price each day', () => {
  vi.useFakeTimers({ now: Date.parse('2027-03-10T09:00:00Z') });
  saver.plans[0].offre = ['106'];
  payer([ligne(PEE, '106', 50)], 'PRELEV', true);
  const annonces = [0, 1].map(() => {
    const [{ dateProchainInvestissement: annonce }] = saver.versementsProgrammes!;
    // The announced date moves on once its payment was handled. Were it never to change, this loop
    // would not end.
    while (saver.versementsProgrammes![0].dateProchainInvestissement === annonce) passer(saver, 1);
    return annonce;
  });
  setAvance(0);
  const places = saver.operations!.map(({ instructions }) => instructions![0].dateVlExecution);
  // Operations run from newest to oldest. The last, of 12 March, is the payment made at set-up;
  // the other two are those announced, hence the reversed list below.
  expect(places.map((place) => place?.slice(0, 10))).toEqual(['2027-05-14', '2027-04-16', '2027-03-12']);
  expect(places.slice(0, 2)).toEqual(annonces.reverse());
});

test('a regular payment into several plans is debited each time, while each of them takes its part', () => {
  vi.useFakeTimers({ now: Date.parse('2027-03-10T09:00:00Z') });
  const [pee] = saver.plans;
  saver.plans.unshift({ ...pee, idDispositif: 'AUTRE', offre: ['102'], avoirs: [] });
  payer([ligne('AUTRE', '102', 100), ligne(PEE, '103', 50)], 'PRELEV', true);
  passer(saver, 40);
  const lire = () => saver.operations!.map(placements);
  const places = [
    ['AUTRE', 'VV', 100],
    [PEE, 'VV', 50],
  ];
  const debites = lire();
  // The fund 103 is no longer offered, so one of the two lines can't be placed. After 40 more days
  // there are still two operations: nothing is debited, not even the part of the other plan.
  saver.plans.find(({ idDispositif }) => idDispositif === PEE)!.offre = ['101'];
  passer(saver, 40);
  setAvance(0);
  expect([debites, lire()]).toEqual([
    [places, places],
    [places, places],
  ]);
});

test('a regular payment into a contract is debited on the day that was chosen', () => {
  vi.useFakeTimers({ now: Date.parse('2026-12-23T09:00:00Z') });
  saver.mandatPer = { iban: 'I', bic: 'B', libelleStatutMandat: '', codeStatutMandat: 'ACT', rum: '' };
  const { plans } = structuredClone(saver);
  const jours = [5, 25].map((jourPrelevement) => {
    const echeancier = { codePeriodicite: 'Mensuelle', jourPrelevement } as const;
    const versement = { codeTypeVersement: 'VVP', montantVersement: 100, typeReglement: 'PRELEV', echeancier } as const;
    return verserPer(saver, { contrat: '7002', affilie: 'A-552' }, versement, {}).message.dateProchainInvestissement;
  });
  vi.useRealTimers();
  // Seen from 23 December, the 5th falls in January, and the 25th is a holiday on a Friday, so the
  // debit moves to Monday the 28th.
  expect(jours.map((jour) => jour?.slice(0, 10))).toEqual(['2027-01-05', '2026-12-28']);
  // Compared with a deep copy taken before: setting up the payments places nothing yet.
  expect(saver.plans).toEqual(plans);
});

test.each([
  ['PRELEV', 'ACT'],
  ['CHQIN', 'ATT'],
] as const)('the authorisation of a contract is in force once its account was debited: %s', (mode, attendu) => {
  const mandat = { iban: 'J', bic: 'B' };
  const signer = { dateSignature: '2026-12-23T09:00:00.000Z' };
  const contrat = { contrat: '7002', affilie: 'A-552' };
  const versement = { montantVersement: 100, codeTypeVersement: 'VVL' } as const;
  saver.mandatPer = { ...mandat, libelleStatutMandat: '', codeStatutMandat: 'ATT', rum: '' };
  verserPer(saver, contrat, { ...versement, typeReglement: mode, mandat }, mode === 'PRELEV' ? signer : {});
  // A signature alone doesn't put the mandate in force.
  expect(saver.mandatPer.codeStatutMandat).toBe('ATT');
  passer(saver, 20);
  setAvance(0);
  // Both payments are completed and both carry the same account, yet the cheque leaves the mandate
  // waiting, since it debits nothing.
  expect([saver.operationsPer![0].versement!.codeStatutDemande, saver.mandatPer.codeStatutMandat]).toEqual([
    'CPTA',
    attendu,
  ]);
});

test.each([
  ['none', undefined, 'I'],
  ['one that has ended', 'RES', 'I'],
  ['one of another account', 'ACT', 'J'],
])('a contract debits no account without its mandate: %s', (_, codeStatutMandat, iban) => {
  saver.mandatPer = !codeStatutMandat
    ? undefined
    : { iban: 'I', bic: 'B', libelleStatutMandat: '', codeStatutMandat, rum: '' };
  const mandat = { iban, bic: 'B' };
  const versement = { montantVersement: 100, codeTypeVersement: 'VVL', typeReglement: 'PRELEV', mandat } as const;
  expect(() => verserPer(saver, { contrat: '7002', affilie: 'A-552' }, versement, {})).toThrow('Aucun compte');
});
