import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Operation } from './operation.model';
import { uneInstruction, uneOperation } from './operation.testing';
import { getSuitesArbitrage, getSuitesRetrait, getSuitesVersement } from './suite-annulation';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-20T10:00:00Z') }));
afterEach(() => void vi.useRealTimers());

const retrait = (changes: Partial<Operation>) =>
  uneOperation({ type: 'RACH_AE', typeAvoirs: 'DISPO', instructions: [uneInstruction()], ...changes });
const MARIAGE: Partial<Operation> = { type: 'RACH_HE', typeAvoirs: 'INDISPO', codeMotifDeblocage: 'MARIAGE' };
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
  ['what an event frees, beside regular ones', MARIAGE, [], ['501'], ['avant']],
  ['a part of what an event frees', MARIAGE, [MARIAGE], [], ['autres_retraits', 'evenement_pris']],
  ['a part, once the other one has arrived', MARIAGE, [{ ...MARIAGE, ...ARRIVE }], [], ['evenement_pris']],
  ['the last part', MARIAGE, [{ ...MARIAGE, statut: 'ANNULE' }], [], ['avant']],
  ['the locked part', MARIAGE, [{ codeMotifDeblocage: 'MARIAGE' }], [], ['autres_retraits']],
  ['one event of two', MARIAGE, [{ ...MARIAGE, codeMotifDeblocage: 'DIVORCE' }], [], ['autres_retraits']],
  ['that of one employer', MARIAGE, [{ ...MARIAGE, idEnt: '502' }], [], ['autres_retraits']],
  ['one request of two', MARIAGE, [{ ...MARIAGE, dateDeLaDemande: '2026-03-12' }], [], ['autres_retraits']],
])('who cancels %s', (_, annule, autres, employeurs, suites) => {
  const tous = [annule, ...autres].map((changes, i) => retrait({ idOpeInd: String(i), ...changes }));
  const programmes = employeurs.map((idEnt) => ({ idEnt }));
  expect(getSuitesRetrait(tous[0], tous, programmes, [], { flagRetraiteJustifiee: true })).toEqual(suites);
});

test.each([
  ['another plan', '2026-03-16', '2', ['avant', 'reguliers_finis']],
  ['another plan, and no regular one has followed', '2026-03-17', '2', ['avant']],
  ['other funds of its plan', '2026-03-16', '1', ['avant']],
])('who cancels a switch to %s', (_, dateDeLaDemande, idDispositif, suites) => {
  const instructions = [
    uneInstruction({ idDispositif: '1', indicateurArbitrage: 'Source' }),
    uneInstruction({ idDispositif, indicateurArbitrage: 'Cible' }),
  ];
  const arbitrage = uneOperation({ type: 'ARB', dateDeLaDemande, instructions });
  expect(getSuitesArbitrage(arbitrage, { flagRetraiteJustifiee: true })).toEqual(suites);
});

const PRIME: Partial<Operation> = {
  casDeGestion: 'INT',
  statut: 'FIN_SAISIE',
  dateDeLaDemande: '2026-03-18',
  operationCollective: { idEntreprise: '501', nomEntreprise: '', dateLimiteRetourBO: '2026-03-30' },
  instructions: [uneInstruction()],
};
test.each<[string, number, Partial<Operation> | undefined, string[]]>([
  ['a bonus was placed since', 1000, PRIME, ['prime']],
  ['a bonus was placed before', 1000, { ...PRIME, dateDeLaDemande: '2026-03-16' }, []],
  ['a bonus was paid out since', 1000, { ...PRIME, instructions: [] }, []],
  [
    'a bonus was placed for retirement since',
    1000,
    { ...PRIME, instructions: [uneInstruction({ typeDispositif: 'PERCO' })] },
    [],
  ],
  ['a bonus of another employer was placed since', 1000, { ...PRIME, idEnt: '502' }, []],
  [
    'a bonus was placed since, whose deadline has passed',
    1000,
    { ...PRIME, operationCollective: { ...PRIME.operationCollective!, dateLimiteRetourBO: '2026-03-19' } },
    [],
  ],
  ['a bonus is placed in the next year', 1000, { ...PRIME, datePrevComptaFCP: '2027-01-04' }, []],
  ['another payment was made since', 1000, { dateDeLaDemande: '2026-03-18' }, []],
  ['nobody knows whether a bonus was placed since', 1000, undefined, ['prime_peut_etre']],
  ['it earned nothing', 0, PRIME, []],
])('who cancels a payment where %s', (_, montantBrutAbondement, autre, suites) => {
  const versement = uneOperation({
    montantBrutAbondement,
    dateDeLaDemande: '2026-03-17',
    datePrevComptaFCP: '2026-03-19',
    instructions: [uneInstruction()],
  });
  expect(getSuitesVersement(versement, autre && [versement, uneOperation(autre)])).toEqual(suites);
});

test.each([
  ['2025-12-29', ['ajout_perdu']],
  // It could not have been placed before January.
  ['2025-12-31', ['prime']],
])('who cancels a cheque of %s, whose top-up is that of its year', (dateDeLaDemande, suites) => {
  const reglements: Operation['reglements'] = [{ type: 'CHQIN', nomBeneficiaire: '', montant: 100 }];
  const instructions = [uneInstruction()];
  const cheque = uneOperation({ montantBrutAbondement: 100, dateDeLaDemande, reglements, instructions });
  expect(getSuitesVersement(cheque, [cheque, uneOperation(PRIME)])).toEqual(suites);
});
