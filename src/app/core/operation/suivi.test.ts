import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Demande } from '../demandes';
import { getJour } from '../utils/dates';
import { isPassee } from './lettres';
import { type Operation, type Reglement } from './operation.model';
import { uneInstruction, uneOperation } from './operation.testing';
import {
  type ContexteRachat,
  distinguer,
  type GenreOrdre,
  getDossier,
  getNombreVisible,
  getStatutRachat,
  getSuivi,
  getSuiviDemande,
  getSuiviPer,
  isTropTard,
  type OperationPerResume,
  type Suivi,
  trierSuivis,
} from './';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-20T10:00:00Z') }));
afterEach(() => void vi.useRealTimers());

const demande = (statut: Demande['statut'], changes: Partial<Demande> = {}): Demande => ({
  id: 'D1',
  statut,
  activites: [{ piecesJustif: [{ pieceId: '1', packId: '1', codePiece: 'RIB', statut: 'Attendu' }] }],
  ...changes,
});
/** The line in words: amount, state, next stage, action. */
const dire = ({ montant, etat, suite, action }: Suivi) => {
  const lignes = [suite, suite?.aussi].flatMap((une) => {
    const jour = une?.date ?? une?.limite;
    return [une?.key.split('.').at(-1), jour && getJour(jour)];
  });
  return [montant, etat, ...lignes, action?.page.join('/')].filter(Boolean).join(' ');
};

const retrait = { type: 'RACH_AE', typeAvoirs: 'DISPO', casDeGestion: 'PARTIEL', montantNetEstime: 1200 } as const;
const payes = (dateEmission: string) => [{ type: 'VIROUT' as const, nomBeneficiaire: '', dateEmission }];
const NOTAIRE: Partial<Operation> = {
  codeMotifDeblocage: 'HA',
  evenementMotifDto: { flagReglementTiers: true },
  reglements: [{ type: 'VIROUT', nomBeneficiaire: '', particularite: 'INDIV' }],
};
const echue: Partial<Operation> = {
  type: 'ECHLEG',
  casDeGestion: 'ECHLEG',
  specifiqueEcheanceLegale: { montantSource: 1000 } as Operation['specifiqueEcheanceLegale'],
  datePrevComptaFCP: '2026-03-24',
  instructions: [uneInstruction({ type: 'REINV' })],
};
const vente = uneInstruction({ indicateurArbitrage: 'Source', dateVlExecution: '2026-03-23' });
const regle = (type: Reglement['type'], montant: number) => [{ type, nomBeneficiaire: '', montant }];

test.each<[string, Partial<Operation>, ContexteRachat, string]>([
  [
    'a withdrawal',
    { ...retrait, datePrevReglementFCP: '2026-03-27' },
    {},
    '1200 acceptee date_previsionnel 2026-03-31',
  ],
  ['one whose day has passed', { ...retrait, datePrevReglementFCP: '2026-03-12' }, {}, '1200 acceptee'],
  [
    'one to an account that is not checked yet',
    { ...retrait, datePrevReglementFCP: '2026-03-27', reglements: [{ type: 'VIROUT', nomBeneficiaire: '' }] },
    { isCompteAVerifier: true },
    '1200 acceptee compte_a_verifier',
  ],
  ['one without an account', retrait, { warningIban: true }, '1200 acceptee iban_absent /profil/coordonnees-bancaires'],
  [
    'one that waits for papers',
    { ...retrait, statut: 'FIN_SAISIE' },
    { ds: demande('ATT_PJ') },
    '1200 papiers /upload',
  ],
  [
    'one whose papers are read',
    { ...retrait, statut: 'FIN_SAISIE' },
    { ds: demande('A_TRAITER') },
    '1200 etude retention',
  ],
  [
    'one to a notary, whose account no request asks for',
    { ...retrait, ...NOTAIRE, statut: 'CPTA', montantNet: 1180 },
    {},
    '1180 acceptee attente_notaire /customerService',
  ],
  [
    'one to a notary, whose account has come on the day of its payment',
    {
      ...{ ...retrait, ...NOTAIRE, statut: 'CPTA', montantNet: 1180 },
      ...{ datePrevReglementFCP: '2026-03-20', dateNumerisation: '2026-03-20' },
    },
    {},
    '1180 acceptee',
  ],
  [
    'one that is booked and not yet paid',
    { ...retrait, statut: 'CPTA', montantNet: 1180, datePrevReglementFCP: '2026-03-24' },
    {},
    '1180 acceptee date_previsionnel 2026-03-26',
  ],
  [
    'one that is booked, and has no account to go to',
    { ...retrait, statut: 'CPTA', montantNet: 1180, reglements: [{ type: 'VIROUT', nomBeneficiaire: '' }] },
    { warningIban: true },
    '1180 acceptee iban_absent /profil/coordonnees-bancaires',
  ],
  [
    'one in two payments, of which the first has come weeks before',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      reglements: [
        { type: 'VIROUT', nomBeneficiaire: '', bban: '1', montant: 1000, dateEmission: '2026-02-10' },
        { type: 'ENTPAY', nomBeneficiaire: '', montant: 180, dateEmission: '2026-03-20' },
      ],
    },
    {},
    '1180 acceptee date_ent_pay_montant 2026-03-20',
  ],
  [
    'one in two payments that are both on their way',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      reglements: [
        { type: 'VIROUT', nomBeneficiaire: '', bban: '1', montant: 1000, dateEmission: '2026-03-19' },
        { type: 'ENTPAY', nomBeneficiaire: '', montant: 180, dateEmission: '2026-03-20' },
      ],
    },
    {},
    '1180 acceptee date_emission_montant 2026-03-19 date_ent_pay_montant 2026-03-20',
  ],
  [
    'one that the employer has paid: only it knows when that arrives',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      reglements: [{ type: 'ENTPAY', nomBeneficiaire: '', montant: 1180, dateEmission: '2026-03-20' }],
    },
    {},
    '1180 acceptee date_ent_pay 2026-03-20',
  ],
  [
    'one that is held until the birth data are checked',
    { ...retrait, statut: 'CPTA', montantNet: 1180 },
    { isAlertOfac: true },
    '1180 acceptee attente_ofac /profil/etat-civil',
  ],
  [
    'one that is still held weeks after its day',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      datePrevReglementFCP: '2026-01-05',
      reglements: [{ type: 'VIROUT', iso: 'FR76', bban: '3', nomBeneficiaire: '' }],
    },
    { isAlertOfac: true },
    '1180 acceptee attente_ofac /profil/etat-civil',
  ],
  [
    'one of which nobody knows whether it is still held',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      datePrevReglementFCP: '2026-01-05',
      reglements: [{ type: 'VIROUT', iso: 'FR76', bban: '3', nomBeneficiaire: '' }],
    },
    { isInconnu: true, isOfacInconnu: true },
    '1180 acceptee en_retard /customerService',
  ],
  [
    'one that creditors get as a whole',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      reglements: [{ type: 'CREANCE', nomBeneficiaire: 'Trésor public', montant: 1180, dateEmission: '2026-03-18' }],
    },
    {},
    'acceptee date_creance 2026-03-18',
  ],
  [
    'one that creditors get as a whole, by now worth less than they were promised',
    {
      ...retrait,
      montantNet: undefined,
      montantNetEstime: 1179.59,
      reglements: [{ type: 'CREANCE', nomBeneficiaire: 'Trésor public', montant: 1180 }],
    },
    {},
    'acceptee attente_creance',
  ],
  [
    'one that is booked, and whose papers are awaited',
    { ...retrait, statut: 'CPTA', montantNet: 1180 },
    { ds: demande('ATT_PJ') },
    '1180 papiers /upload',
  ],
  [
    'one that has left',
    { ...retrait, statut: 'CPTA', montantNet: 1180, reglements: payes('2026-03-18') },
    {},
    '1180 acceptee date_emission 2026-03-18',
  ],
  [
    'one in two payments, of which the first goes to another country',
    {
      ...retrait,
      datePrevReglementFCP: '2026-03-24',
      datePrevReglementCCB: '2026-03-25',
      reglements: [
        { type: 'VIROUT', nomBeneficiaire: '', bban: '1', montant: 1000 },
        { type: 'ENTPAY', nomBeneficiaire: '', montant: 180 },
      ],
    },
    { warningIbanInter: true },
    '1200 acceptee date_etranger_previsionnel 2026-03-24 date_ent_pay_previsionnel_montant 2026-03-25',
  ],
  [
    'one in two payments, of which the first waits for an account, and the employer has made its own',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      reglements: [
        { type: 'VIROUT', nomBeneficiaire: '', montant: 1000 },
        { type: 'ENTPAY', nomBeneficiaire: '', montant: 180, dateEmission: '2026-03-18' },
      ],
    },
    { warningIban: true },
    '1180 acceptee iban_absent date_ent_pay_montant 2026-03-18 /profil/coordonnees-bancaires',
  ],
  [
    'one that has left for another country',
    { ...retrait, statut: 'CPTA', montantNet: 1180, reglements: payes('2026-03-18') },
    { warningIbanInter: true },
    '1180 acceptee date_etranger 2026-03-18',
  ],
  [
    'one by cheque',
    {
      ...retrait,
      datePrevReglementFCP: '2026-03-24',
      reglements: [{ type: 'CHQOUT', nomBeneficiaire: '' }],
    },
    {},
    '1200 acceptee date_cheque_previsionnel 2026-03-24',
  ],
  [
    'one whose cheque is sent',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      reglements: [{ type: 'CHQOUT', nomBeneficiaire: '', dateEmission: '2026-03-18' }],
    },
    {},
    '1180 acceptee date_cheque 2026-03-18',
  ],
  [
    'one in two payments, of which the first is a cheque that is sent',
    {
      ...retrait,
      statut: 'CPTA',
      montantNet: 1180,
      datePrevReglementCCB: '2026-03-25',
      reglements: [
        { type: 'CHQOUT', nomBeneficiaire: '', montant: 1000, dateEmission: '2026-03-18' },
        { type: 'ENTPAY', nomBeneficiaire: '', montant: 180 },
      ],
    },
    {},
    '1180 acceptee date_cheque_montant 2026-03-18 date_ent_pay_previsionnel_montant 2026-03-25',
  ],
  [
    'one that is paid',
    { ...retrait, statut: 'CPTA', montantNet: 1180, reglements: payes('2026-03-17') },
    { warningIban: true },
    '1180 terminee',
  ],
  [
    'a bonus that nobody has answered',
    {
      casDeGestion: 'INT',
      canalValidation: 'DEFAUT',
      montantNet: 900,
      datePrevComptaFCP: '2026-03-26',
      instructions: [uneInstruction()],
    },
    {},
    '900 defaut placement 2026-03-26',
  ],
  [
    'a bonus of which a part is to be paid out, after the rest is placed',
    {
      casDeGestion: 'INT',
      montantNet: 900,
      datePrevComptaFCP: '2026-03-24',
      datePrevReglementFCP: '2026-03-25',
      reglements: [{ type: 'VIROUT', nomBeneficiaire: '', montant: 400 }],
      instructions: [uneInstruction()],
    },
    {},
    '900 acceptee date_previsionnel_montant 2026-03-27',
  ],
  [
    'a bonus of which a part is paid out',
    { casDeGestion: 'INT', statut: 'CPTA', montantNet: 900, reglements: payes('2026-03-18') },
    {},
    '900 acceptee date_emission 2026-03-18',
  ],
  [
    'money that fell due, paid out without an answer, and has no account to go to',
    {
      type: 'ECHLEG',
      casDeGestion: 'ECHLEG',
      canalValidation: 'DEFAUT',
      reglements: [{ type: 'VIROUT', nomBeneficiaire: '', montant: 80 }],
    },
    { warningIban: true },
    'defaut iban_absent /profil/coordonnees-bancaires',
  ],
  [
    'one of which the rest is placed',
    {
      casDeGestion: 'INT',
      statut: 'CPTA',
      montantNet: 900,
      reglements: [{ ...payes('2026-03-18')[0], montant: 400 }],
      instructions: [uneInstruction()],
    },
    {},
    '900 acceptee date_emission_montant 2026-03-18',
  ],
  [
    'money that fell due, of which the rest stays where it is',
    {
      type: 'ECHLEG',
      casDeGestion: 'ECHLEG',
      specifiqueEcheanceLegale: {
        montantSource: 1000,
        nbPartsSource: 10,
        asRachat: true,
        asReblocage: true,
        asArbitrage: true,
      },
      datePrevReglementFCP: '2026-03-24',
      reglements: [{ type: 'VIROUT', nomBeneficiaire: '', montant: 250 }],
    },
    {},
    '1000 acceptee date_previsionnel_estime 2026-03-26',
  ],
  [
    'one that a cheque pays in part',
    {
      ...echue,
      datePrevReglementFCP: '2026-03-24',
      reglements: [{ type: 'CHQOUT', nomBeneficiaire: '', montant: 250 }],
    },
    {},
    '1000 acceptee date_cheque_previsionnel_estime 2026-03-24',
  ],
  [
    'one of which a part is placed, while the other is on its way',
    { ...echue, reglements: [{ ...payes('2026-03-19')[0], montant: 250 }] },
    {},
    '1000 acceptee date_emission_montant 2026-03-19',
  ],
  [
    'one of which a part is placed, once the other has arrived',
    { ...echue, reglements: [{ ...payes('2026-03-17')[0], montant: 250 }] },
    {},
    '1000 acceptee placement 2026-03-24',
  ],
  [
    'one of which a part was placed, and the other has long arrived',
    { ...echue, statut: 'CPTA', reglements: [{ ...payes('2026-03-10')[0], montant: 250 }] },
    {},
    '1000 terminee paye 2026-03-10',
  ],
  [
    'a bonus that was all paid out',
    { casDeGestion: 'INT', statut: 'CPTA', montantNet: 900, reglements: [{ ...payes('2026-03-10')[0], montant: 900 }] },
    {},
    '900 terminee',
  ],
  [
    'money that fell due, and had all left before',
    { ...echue, statut: 'ANNULE', canalValidation: undefined },
    {},
    '1000 annulee parti',
  ],
  ['a withdrawal that was taken back', { ...retrait, statut: 'ANNULE' }, {}, '1200 annulee'],
  [
    'a bonus that the employer pays out in part',
    {
      casDeGestion: 'INT',
      statut: 'CPTA',
      montantNet: 900,
      datePrevReglementFCP: '2026-03-24',
      reglements: [{ type: 'ENTPAY', nomBeneficiaire: '', montant: 400 }],
    },
    {},
    '900 acceptee date_ent_pay_previsionnel_montant 2026-03-24',
  ],
  [
    'an order whose price has not come',
    {
      type: 'ARB',
      statut: 'ANNULE',
      montantNet: 500,
      instructions: [uneInstruction({ sensDeclenchement: 'PLANCHER' })],
    },
    {},
    '500 perimee',
  ],
  [
    'a switch',
    { type: 'ARB', montantNet: 500, instructions: [vente] },
    {},
    '500 acceptee rachat_part_estimee 2026-03-23',
  ],
  [
    'an order that waits for its price',
    {
      type: 'ARB',
      instructions: [uneInstruction({ sensDeclenchement: 'PLANCHER', datePeremption: '2026-09-20' })],
    },
    {},
    'acceptee seuil_date 2026-09-20',
  ],
  [
    'a payment, as it was paid',
    { montantNet: 297, reglements: regle('PRELEV', 300), datePrevReglementFCP: '2026-03-28' },
    {},
    '300 acceptee prelevement 2026-03-28',
  ],
  [
    'one by cheque',
    { statut: 'FIN_SAISIE', reglements: regle('CHQIN', 250) },
    { ds: demande('INIT', { activites: [] }) },
    '250 enregistree cheque',
  ],
  [
    'one by card that is not paid yet',
    { statut: 'FIN_SAISIE', reglements: regle('CBQIN', 50), datePrevComptaFCP: '2026-03-24' },
    {},
    '50 enregistree carte',
  ],
  [
    'one by card that is paid',
    { reglements: regle('CBQIN', 50), datePrevComptaFCP: '2026-03-24' },
    {},
    '50 acceptee placement 2026-03-24',
  ],
  [
    'one that is paid back, by card and by cheque',
    {
      statut: 'ANNULE',
      reglements: [...regle('CBQIN', 50), ...regle('CHQIN', 70), ...regle('CBQOUT', 50), ...regle('CHQOUT', 70)],
      datePrevReglementFCP: '2026-03-24',
    },
    {},
    '120 remboursement date_carte_previsionnel_montant 2026-03-24 date_cheque_previsionnel_montant 2026-03-24',
  ],
  [
    'one that is paid back by transfer and by card',
    {
      statut: 'ANNULE',
      reglements: [...regle('VIRIN', 70), ...regle('CBQIN', 50), ...regle('VIROUT', 70), ...regle('CBQOUT', 50)],
      datePrevReglementFCP: '2026-03-24',
    },
    {},
    '120 remboursement date_carte_previsionnel_montant 2026-03-24',
  ],
  [
    'a letter',
    {
      statut: 'EN_COURS',
      casDeGestion: 'INT',
      montantNet: 1000,
      operationCollective: { idEntreprise: '', nomEntreprise: '', dateLimiteRetourBO: '2026-04-12' },
    },
    {},
    '1000 choix limite 2026-04-12 //prime/1',
  ],
  [
    'a letter about days that the employer alone gives',
    { statut: 'EN_COURS', casDeGestion: 'VVENT', cetNbJoursTransferables: 0, cetNbJoursTransferablesAbd: 2 },
    {},
    'choix //transfert-cet/1',
  ],
  ['one without any', { statut: 'EN_COURS', casDeGestion: 'VVENT', cetNbJoursTransferables: 0 }, {}, 'rien'],
])('%s', (_, changes, contexte, expected) => {
  expect(dire(getSuivi(uneOperation(changes), contexte))).toBe(expected);
});

test.each([
  // The clock shows eleven in Paris.
  ['2026-03-20T00:00:00Z', false],
  ['2026-03-19T00:00:00Z', true],
  ['2026-03-20T10:30:00Z', true],
  ['2026-03-20T11:30:00Z', false],
])('the deadline %s is over: %s', (limite, isOver) => expect(isPassee(limite)).toBe(isOver));

test.each([
  ['2026-03-20T00:00:00Z', undefined, 'Europe/Paris', 'limite_ce_soir'],
  ['2026-03-20T00:00:00Z', undefined, 'Europe/London', 'limite'],
  ['2026-03-20T18:00:00Z', undefined, 'Europe/Paris', 'limite'],
  ['2026-03-21T00:00:00Z', undefined, 'Europe/Paris', 'limite'],
  // The clock of this device is fast, or slow.
  ['2026-03-19T00:00:00Z', true, 'Europe/Paris', 'limite'],
  ['2026-03-20T00:00:00Z', false, 'Europe/Paris', 'defaut'],
])('a letter until %s, which the back end calls open: %s, says in %s: %s', (limite, isOuverte, zone, suite) => {
  vi.stubEnv('TZ', zone);
  const operationCollective = { idEntreprise: '', nomEntreprise: '', dateLimiteRetourBO: limite };
  const lettre = uneOperation({ statut: 'EN_COURS', casDeGestion: 'INT', operationCollective, isOuverte });
  expect(getSuivi(lettre, {}).suite?.key).toBe(`suivi#suite.${suite}`);
  vi.unstubAllEnvs();
});

test('a request of its own shows when it is about papers', () => {
  const adresse = demande('INIT');
  adresse.activites[0].adresseIndividu = {};
  expect(getSuiviDemande(adresse)).toMatchObject({ nom: 'suivi#demande.adresseIndividu', etat: 'papiers' });
  // A withdrawal of savings has an operation, which names them.
  const contrat = demande('INIT');
  contrat.activites[0].rachat = { idOi: '', idSsMotif: '1', codeSsMotif: 'INVALIDITE', dateDemande: '' };
  expect(getSuiviDemande(contrat)).toMatchObject({ nom: 'suivi#demande.rachat_contrat' });
  expect(getSuiviDemande(demande('INIT', { activites: [] }))).toBeUndefined();
  const etudiee = getSuiviDemande(demande('A_TRAITER', { flagUpload: true }));
  expect(etudiee).toMatchObject({ etat: 'etude', action: undefined, lien: { page: ['/upload'] } });
});

test('what waits for the saver comes first, the most urgent before', () => {
  const action = { texte: '', page: [] };
  const suivi = (id: string, etat: Suivi['etat'], limite?: string): Suivi => ({
    id,
    nom: '',
    genre: '',
    etat,
    limite,
    action: etat === 'acceptee' ? undefined : action,
  });
  const suivis = [
    suivi('a', 'acceptee'),
    suivi('b', 'papiers'),
    suivi('c', 'choix', '2026-04-12'),
    suivi('d', 'choix', '2026-04-01'),
  ];
  expect(trierSuivis(suivis).map(({ id }) => id)).toEqual(['d', 'c', 'b', 'a']);
});

test.each([
  [3, 0, 3],
  [4, 0, 4],
  [5, 0, 3],
  [5, 4, 5],
  [6, 4, 6],
  [8, 4, 5],
])('of %i lines, %i of which wait for the saver, %i are in sight', (total, attendues, visibles) => {
  const suivis = Array.from({ length: total }, (_, i) => ({ action: i < attendues ? { page: [] } : undefined }));
  expect(getNombreVisible(suivis as unknown as Suivi[])).toBe(visibles);
});

test.each([
  ['VALIDE', true],
  ['ANNULE', false],
] as const)('the amount of a withdrawal that is %s may change: %s', (statut, isEstime) => {
  expect(getSuivi(uneOperation({ ...retrait, statut }), {})).toMatchObject({ montant: 1200, isEstime });
});

test.each([
  ['EN_COURS', 'EN_COURS', false],
  ['FIN_SAISIE', 'FIN_SAISIE', true],
  ['VALIDE', 'VALIDE', true],
  ['FIN_SAISIE', 'ANNULE', false],
  ['CPTA', 'CPTA', false],
] as const)('money that falls due, in a letter that is %s and sells what is %s, is an estimate: %s', (...cas) => {
  const [statut, choisi, isEstime] = cas;
  const operation = uneOperation({
    type: 'ECHLEG',
    casDeGestion: 'ECHLEG',
    statut,
    instructions: [uneInstruction({ type: 'REINV', statut: choisi })],
    specifiqueEcheanceLegale: { montantSource: 1000, nbPartsSource: 30 } as Operation['specifiqueEcheanceLegale'],
  });
  expect(getSuivi(operation, {})).toMatchObject({ montant: 1000, isEstime });
});

test('lines of the same name say what differs', () => {
  const ligne = (plans: string, idEnt: string, nom = 'RACH', fonds?: string, poches?: string) => ({
    ...getSuivi(uneOperation(), {}),
    nom,
    plans,
    poches,
    idEnt,
    fonds,
  });
  /** Two names read alike. */
  const lire = ([nom]: string[]) => (nom === 'RACH_AE' ? 'RACH' : nom);
  const lieux = (...suivis: Suivi[]) =>
    distinguer(suivis, (idEnt) => `Entreprise ${idEnt}`, lire).map(({ lieu }) => lieu);
  expect(lieux(ligne('PEE', '1'), ligne('PEE', '1'), ligne('PERCO', '1', 'VV'))).toEqual(['', '', '']);
  expect(lieux(ligne('PEE', '1'), ligne('PERCO', '1'))).toEqual(['PEE', 'PERCO']);
  expect(lieux(ligne('PEE', '1'), ligne('PERCO', '1', 'RACH_AE'))).toEqual(['PEE', 'PERCO']);
  expect(lieux(ligne('PEE', '1'), ligne('PEE', '2'))).toEqual(['Entreprise 1', 'Entreprise 2']);
  // A letter that was answered names its plans; the other one has none yet.
  expect(lieux(ligne('PEE', '1'), ligne('', '2'))).toEqual(['PEE, Entreprise 1', 'Entreprise 2']);
  expect(lieux(ligne('PEE', '1', 'ECH', 'A'), ligne('PEE', '1', 'ECH', 'B'))).toEqual(['A', 'B']);
  const poche = (nom: string) => ligne('PER', '1', 'ARB', undefined, nom);
  expect(lieux(poche('PER déduit'), poche('PER'), ligne('PEE', '1', 'ARB'))).toEqual(['PER déduit', 'PER', 'PEE']);
  const getCas = (...codes: string[]) =>
    distinguer(
      codes.map((evenement) => ({ ...ligne('PEE', '1'), evenement })),
      () => undefined,
      lire,
    ).map(({ cas }) => cas);
  expect(getCas('MARIAGE', 'INVALIDITE')).toEqual(['MARIAGE', 'INVALIDITE']);
  expect(getCas('MARIAGE', 'MARIAGE')).toEqual([undefined, undefined]);
});

test.each([
  ['on two days', ['1 A', '2 B'], ['1', '2']],
  ['on one day', ['1 A', '1 B'], ['1 A', '1 B']],
  ['on one day, and a third on another', ['1 A', '1 B', '2 C'], ['1 A', '1 B', '2']],
  ['on days that nobody knows', [' A', ' B'], ['A', 'B']],
  ['alone', ['1 A'], ['1']],
])('requests of one name, asked for %s, can be told apart', (_, demandes, attendu) => {
  const suivis = demandes.map((une) => {
    const [dateDemande, referenceDS] = une.split(' ');
    const rachat = { idOi: '', idSsMotif: '1', codeSsMotif: 'INVALIDITE', dateDemande };
    const [activite] = demande('INIT').activites;
    return getSuiviDemande(demande('INIT', { referenceDS, activites: [{ ...activite, rachat }] }))!;
  });
  const lignes = distinguer(suivis, () => undefined, String);
  expect(lignes.map(({ precisions }) => precisions!.map((une) => une.date ?? une.reference).join(' '))).toEqual(
    attendu,
  );
});

test('where only its request is known, a withdrawal has its own reference and event all the same', () => {
  const [activite] = demande('INIT').activites;
  const [ligne] = distinguer(
    [
      ['R1', 'INVALIDITE'],
      ['R2', 'INVALIDITE'],
      ['R3', 'MARIAGE'],
    ].map(([idOi, codeSsMotif]) => {
      const rachat = { idOi, idSsMotif: '1', codeSsMotif, dateDemande: '2026-03-18' };
      return getSuiviDemande(demande('INIT', { referenceDS: `DS-${idOi}`, activites: [{ ...activite, rachat }] }))!;
    }),
    () => undefined,
    String,
  );
  expect([ligne.cas, ligne.precisions!.at(-1)!.reference]).toEqual(['INVALIDITE', 'R1']);
});

test('withdrawals for one event, asked for on one day, have their reference: each has papers of its own', () => {
  const lignes = distinguer(
    [
      ['R1', 'INVALIDITE', '2026-03-18'],
      ['R2', 'INVALIDITE', '2026-03-18'],
      ['R3', 'MARIAGE', '2026-03-18'],
      ['R4', 'INVALIDITE', '2026-03-17'],
    ].map(([idOpeInd, codeMotifDeblocage, dateDeLaDemande]) =>
      getSuivi(uneOperation({ ...retrait, idOpeInd, codeMotifDeblocage, dateDeLaDemande }), {}),
    ),
    () => undefined,
    String,
  );
  expect(lignes.map(({ precisions }) => precisions!.at(-1)!.reference)).toEqual(['R1', 'R2', undefined, undefined]);
});

const REGULIER: Partial<Operation> = { type: 'SOUS', casDeGestion: 'VVIND', codeLibelleComm: 'VV_PROG' };
test.each<[string, Partial<Operation>, string | undefined]>([
  ['an order', retrait, '2026-03-18'],
  ['the first regular payment', { ...REGULIER, canalValidation: 'INTERNET' }, '2026-03-18'],
  ['a regular payment that follows', REGULIER, undefined],
  ['a letter that was answered', { type: 'SOUS', casDeGestion: 'INT' }, '2026-03-18'],
  ['a letter that waits', { type: 'SOUS', casDeGestion: 'INT', statut: 'EN_COURS' }, undefined],
  ['a letter that nobody has answered', { type: 'SOUS', casDeGestion: 'INT', canalValidation: 'DEFAUT' }, undefined],
  ['what an employer pays', { type: 'SOUS', casDeGestion: 'ABD' }, undefined],
])('the day on which %s was asked for: %s', (_, changes, jour) => {
  const operation = uneOperation({ ...changes, dateDeLaDemande: '2026-03-18' } as Partial<Operation>);
  expect(getSuivi(operation, {}).demande?.jour).toBe(jour);
});

/** One that opens no details. */
const contrat = (codeRegroupementOperation: string) =>
  getSuiviPer({ codeRegroupementOperation, codeStatutOperation: 'FIN_SAISIE' } as OperationPerResume);

test.each([
  ['GES', 'VALIDE', '1500 acceptee entre_deux'],
  ['GES', 'FIN_SAISIE', '1500 enregistree'],
  ['PAR', 'VALIDE', '1500 acceptee'],
  ['VVL', 'VALIDE', '1500 acceptee'],
])('inside a contract, %s that is %s: %s', (codeRegroupementOperation, codeStatutOperation, expected) => {
  const per = { codeRegroupementOperation, codeStatutOperation, montantOperation: 1500 } as OperationPerResume;
  expect(dire(getSuiviPer(per))).toBe(expected);
});

test.each<[string, () => Suivi, GenreOrdre | undefined]>([
  ['a payment', () => getSuivi(uneOperation({ type: 'SOUS', casDeGestion: 'VVIND' }), {}), 'versement'],
  ['no bonus', () => getSuivi(uneOperation({ type: 'SOUS', casDeGestion: 'INT' }), {}), undefined],
  ['a withdrawal', () => getSuivi(uneOperation(retrait), {}), 'retrait'],
  ['a payment into a contract', () => contrat('VVL'), 'versement'],
  ['a switch inside a contract', () => contrat('GES'), 'arbitrage'],
  ['nothing else of a contract', () => contrat('RENTE'), undefined],
])('what the saver could order twice: %s', (_, suivre, genre) => expect(suivre().ordre).toBe(genre));

test.each<[string, Suivi, Suivi['etat']]>([
  ['a payment of the employer', getSuivi(uneOperation({ casDeGestion: 'ABD' }), {}), 'encours'],
  ['a dividend that is still to arrive', getSuivi(uneOperation({ type: 'OST', statut: 'FIN_SAISIE' }), {}), 'encours'],
  ['a contribution to a contract', contrat('COT'), 'encours'],
  ['a payment of the saver into a contract', contrat('VVL'), 'enregistree'],
  ['the answer to a letter', getSuivi(uneOperation({ type: 'ECHLEG', casDeGestion: 'ECHLEG' }), {}), 'acceptee'],
])('nobody reads of a request that was never made: %s', (_, { etat }, expected) => expect(etat).toBe(expected));

test.each<[string, Partial<Operation>, string?]>([
  ['an answer about savings that fall due', { type: 'ECHLEG', casDeGestion: 'ECHLEG' }, '2027-03-01'],
  ['an answer about a bonus', { type: 'SOUS', casDeGestion: 'INT' }, '2027-03-01'],
  ['a letter that waits for one', { type: 'ECHLEG', casDeGestion: 'ECHLEG', statut: 'EN_COURS' }],
  ['what its letter did without one', { type: 'ECHLEG', casDeGestion: 'ECHLEG', canalValidation: 'DEFAUT' }],
])('the day on which the saver asked for it: %s', (_, changes, jour) =>
  expect(getSuivi(uneOperation({ dateDeLaDemande: '2027-03-01', ...changes }), {}).demande?.jour).toBe(jour),
);

const acheter = (statut: Demande['statut'], rib: string, compromis = 'Recu') =>
  demande(statut, {
    id: 'achat',
    activites: [
      {
        rachat: { idOi: 'autre', idSsMotif: '1', codeSsMotif: 'HA', dateDemande: '' },
        piecesJustif: [
          { pieceId: '1', packId: '1', codePiece: 'RIB_NOTAIRE', statut: rib },
          { pieceId: '2', packId: '2', codePiece: 'COMPROMIS_VENTE', statut: compromis },
        ],
      },
    ],
  });
const achat = acheter('INIT', 'Attendu', 'Attendu');

test.each<[string, Partial<Operation>, Demande[], string | undefined]>([
  ['with the papers of the locked money', {}, [achat], 'achat'],
  ['after the papers for its own check', { idDS: 'D1' }, [achat, demande('INIT')], 'D1'],
  ['which are there', { idDS: 'D1' }, [demande('A_TRAITER'), achat], 'achat'],
  ['with those of no other event', { codeMotifDeblocage: 'TRAVAUX' }, [achat], undefined],
  ['and has come', { dateNumerisation: '2026-03-20' }, [achat], undefined],
  ['anew, once it was refused', { dateNumerisation: '2026-03-20' }, [acheter('ATT_PJ', 'Rejete')], 'achat'],
  [
    'and is there, when another paper was refused',
    { dateNumerisation: '2026-03-20' },
    [acheter('ATT_PJ', 'Recu', 'Rejete')],
    undefined,
  ],
])('the account of a notary goes %s', (_, changes, demandes, attendue) => {
  const operation = uneOperation({ ...retrait, ...NOTAIRE, ...changes });
  expect(getDossier(operation, demandes)?.id).toBe(attendue);
});

test.each([
  ['INIT', 'Attendu', false],
  ['ATT_PJ', 'Attendu', false],
  ['ATT_PJ', 'Rejete', true],
] as const)('a request in %s, whose document is %s, says that one was refused: %s', (statut, rib, isDit) => {
  const refuse = 'suivi#action.papiers_refuses';
  const demande = acheter(statut, rib);
  expect(getSuiviDemande(demande)?.suite?.key === refuse).toBe(isDit);
  const operation = uneOperation({ ...retrait, ...NOTAIRE });
  expect(getSuivi(operation, { ds: demande }).action?.texte === refuse).toBe(isDit);
});

test.each([
  [acheter('ATT_PJ', 'Rejete'), '1200 papiers /upload'],
  [acheter('A_TRAITER', 'Recu'), '1200 acceptee date_previsionnel 2026-03-31'],
])('money that waits for the account of a notary has no day', (ds, expected) => {
  const operation = uneOperation({
    ...retrait,
    ...NOTAIRE,
    dateNumerisation: '2026-03-02',
    datePrevReglementFCP: '2026-03-27',
  });
  const contexte = { ds: getDossier(operation, [ds]) };
  const { arrivee } = getStatutRachat(operation, contexte);
  expect(dire(getSuivi(operation, contexte))).toBe(expected);
  expect(arrivee && getJour(arrivee)).toBe(expected.match(/2026.*/)?.[0]);
});

test.each([
  ['2026-02-02', true],
  ['2026-03-19', false],
])('sold in February, for a notary whose account came on %s: late by now, %s', (dateNumerisation, isEnRetard) => {
  const reglements = NOTAIRE.reglements!.map((un) => ({ ...un, bban: '30004' }));
  const vendu = { statut: 'CPTA', datePrevReglementFCP: '2026-02-10', dateNumerisation } as const;
  const operation = uneOperation({ ...retrait, ...NOTAIRE, ...vendu, reglements });
  const suite = isEnRetard ? ' en_retard /customerService' : '';
  expect(dire(getSuivi(operation, {}))).toBe(`1200 acceptee${suite}`);
});

test.each([
  ['is being placed', 'VALIDE', true],
  ['was taken back, and is paid back', 'ANNULE', false],
] as const)('whether it is too late to take back a payment that %s', (_, statut, isTard) => {
  const reglements = [...regle('CHQIN', 70), ...regle('CHQOUT', 70)];
  const operation = uneOperation({ statut, reglements, operationAnnulable: false });
  expect(isTropTard(operation, getSuivi(operation, {}))).toBe(isTard);
});
