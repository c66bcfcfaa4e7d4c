import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Demande } from '../demandes';
import {
  type ContexteRachat,
  getComptesDebites,
  getEtapesOperation,
  getStatutRachat,
  getVersComptes,
  isEnCours,
} from './';
import { type EtapeOperation, type LigneEtape, TIMELINE } from './chronologie';
import { getSuite } from './etapes';
import { type Operation, type Reglement } from './operation.model';
import { uneInstruction, uneOperation } from './operation.testing';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-20T10:00:00Z') }));
afterEach(() => void vi.useRealTimers());

const ligne = ({ key, date }: LigneEtape) =>
  [key.replace(TIMELINE, ''), date && new Date(date).toISOString().slice(0, 10)].filter(Boolean).join(' ');
/** A stage as "title, lines", with "✓" once it is reached and "…" while it waits. */
const dessin = (etapes: EtapeOperation[]) =>
  etapes.map(({ titre, lignes, atteinte, enAttente }) => {
    const signe = enAttente ? '… ' : atteinte ? '✓ ' : '';
    return signe + [titre, ...lignes].map(ligne).join(', ');
  });

const VENDREDI = '2026-03-27';
const reglement = (changes: Partial<Reglement>): Reglement => ({
  type: 'VIROUT',
  nomBeneficiaire: 'Camille',
  ...changes,
});
const rachat = (changes: Partial<Operation> = {}) =>
  uneOperation({
    type: 'RACH_AE',
    typeAvoirs: 'DISPO',
    casDeGestion: 'PARTIEL',
    datePrevReglementFCP: VENDREDI,
    instructions: [uneInstruction({ nombreDeParts: 10, derniereVl: 100 })],
    ...changes,
  });
const etapes = (operation: Operation, contexte: ContexteRachat = {}) =>
  dessin(getEtapesOperation(operation, contexte)).slice(1);
const emis = reglement({ dateEmission: '2026-03-26', id: 'R1' });
const employeur = reglement({ type: 'ENTPAY' });
const NOTAIRE: Partial<Operation> = {
  evenementMotifDto: { flagReglementTiers: true },
  reglements: [reglement({ particularite: 'INDIV' })],
};
const ccb = uneInstruction({ nomFonds: 'CCB Morel' });

test.each<[string, Partial<Operation>, ContexteRachat, string[], string?]>([
  // Two working days after a Friday, over the clock change of the last Sunday in March.
  ['expected', {}, {}, ['reglement, date_estimee 2026-03-27', 'reception, date_estimee 2026-03-31']],
  [
    'by cheque',
    { reglements: [reglement({ type: 'CHQOUT' }), employeur] },
    {},
    ['reglement_cheque, date_estimee 2026-03-27', 'reglement_employeur, date_estimee 2026-03-27'],
  ],
  [
    'in one part, though some was lent to an employer: so its settlements say',
    { datePrevReglementCCB: '2026-04-14', instructions: [ccb, uneInstruction()], reglements: [reglement({})] },
    {},
    ['reglement, date_estimee 2026-03-27', 'reception, date_estimee 2026-03-31'],
  ],
  [
    'in two parts: what was lent to the employer comes later',
    { datePrevReglementCCB: '2026-04-14', instructions: [ccb, uneInstruction()] },
    {},
    [
      'reglement, date_estimee 2026-03-27',
      'reception, date_estimee 2026-03-31',
      'reglement_employeur, date_estimee 2026-04-14',
    ],
  ],
  [
    'that creditors come before, but not before the employer',
    { datePrevReglementCCB: '2026-04-14', reglements: [reglement({ type: 'CREANCE' }), reglement({}), employeur] },
    {},
    ['… paiement, attente_creance', 'reception', 'reglement_employeur, date_estimee 2026-04-14'],
    'dette',
  ],
  [
    'by the employer alone, since creditors get the rest',
    { datePrevReglementCCB: '2026-04-14', reglements: [reglement({ type: 'CREANCE' }), employeur] },
    {},
    ['paiement, label_ent_pay_detail, date_estimee 2026-04-14'],
  ],
  ['whose day has passed', { datePrevReglementFCP: '2026-03-12' }, {}, ['reglement', 'reception'], 'inconnue'],
  [
    'to a notary',
    { ...NOTAIRE, dateNumerisation: '2026-03-02' },
    {},
    ['reglement, date_estimee 2026-03-27', 'reception_tiers, date_estimee 2026-03-31'],
  ],
  [
    'held by a check',
    {},
    { isAlertOfac: true, warningIban: true },
    ['… paiement, attente_ofac', 'reception'],
    'naissance',
  ],
  [
    'held while it runs',
    {},
    { isAlertOfac: true, isOfacVerifie: true },
    ['… paiement, verification_ofac', 'reception'],
    'identite',
  ],
  [
    'all owed to somebody',
    { reglements: [reglement({ type: 'CREANCE' })] },
    {},
    ['… paiement, attente_creance'],
    'dette',
  ],
  [
    'owed in part',
    { reglements: [reglement({ type: 'CREANCE' }), reglement({ type: 'VIROUT' })] },
    {},
    ['… paiement, attente_creance', 'reception'],
    'dette',
  ],
  [
    'of which a debt is paid, and the rest has no account',
    { reglements: [reglement({ type: 'CREANCE', dateEmission: '2026-03-16' }), reglement({})] },
    { warningIban: true },
    ['… paiement, iban_absent', 'reception'],
    'inconnue',
  ],
  [
    'of which a debt is paid',
    { reglements: [reglement({ type: 'CREANCE', dateEmission: '2026-03-16' }), reglement({})] },
    {},
    ['reglement, date_estimee 2026-03-27', 'reception, date_estimee 2026-03-31'],
  ],
  [
    'large and without an account',
    { reglements: [reglement({ type: 'CREANCE' }), reglement({})] },
    { warningIban: true, mtRetentionRachat: 1000, isDemandeInconnue: true },
    ['… paiement, iban_absent', 'reception'],
    'inconnue',
  ],
  ['without an account', {}, { warningIban: true, warningIbanInter: true }, ['… paiement, iban_absent'], 'inconnue'],
  [
    'to another country: nobody here knows when it arrives',
    {},
    { warningIbanInter: true },
    ['paiement, iban_international, date_estimee 2026-03-27'],
  ],
  [
    'to an account that is not checked yet',
    { reglements: [reglement({})] },
    { isCompteAVerifier: true },
    ['… paiement, compte_a_verifier', 'reception'],
    'compte',
  ],
  [
    'to one whose documents are missing',
    { reglements: [reglement({})] },
    { isCompteAVerifier: true, isCompteSansPapiers: true, isPremierCompte: true },
    ['… paiement, compte_sans_papiers', 'reception'],
    'premier_compte',
  ],
  [
    'to a first account',
    { reglements: [reglement({})] },
    { isCompteAVerifier: true, isPremierCompte: true },
    ['… paiement, premier_compte', 'reception'],
    'premier_compte',
  ],
  [
    'to a first account, weeks after it is checked',
    { reglements: [reglement({})], datePrevReglementFCP: '2026-05-29' },
    { isCompteAVerifier: true, isPremierCompte: true },
    ['reglement, date_estimee 2026-05-29', 'reception, date_estimee 2026-06-02'],
  ],
  [
    'to a first account that is never checked without its documents',
    { reglements: [reglement({})], datePrevReglementFCP: '2026-05-29' },
    { isCompteAVerifier: true, isCompteSansPapiers: true, isPremierCompte: true },
    ['… paiement, compte_sans_papiers', 'reception'],
    'premier_compte',
  ],
  [
    'that no former account has received on its day',
    { reglements: [reglement({})], statut: 'CPTA', datePrevReglementFCP: '2026-03-12' },
    { isCompteAVerifier: true },
    ['… paiement, premier_compte', 'reception'],
    'premier_compte',
  ],
  ['of parts that are worth nothing', { montantNetEstime: 0 }, {}, ['reglement', 'reception'], 'inconnue'],
  ['of nothing, that is booked', { statut: 'CPTA', montantNet: 0 }, {}, ['✓ reglement', '✓ reception']],
  ['a check that failed', {}, { isInconnu: true }, ['reglement', 'reception'], 'inconnue'],
  [
    'a large amount, whose request could not be read',
    {},
    { mtRetentionRachat: 1000, isDemandeInconnue: true },
    ['… paiement, retention', 'reception'],
    'verification',
  ],
  [
    'an amount that has grown large since: no request checks it',
    {},
    { mtRetentionRachat: 1000 },
    ['reglement, date_estimee 2026-03-27', 'reception, date_estimee 2026-03-31'],
    'verification',
  ],
  [
    'no threshold',
    {},
    { mtRetentionRachat: NaN },
    ['reglement, date_estimee 2026-03-27', 'reception, date_estimee 2026-03-31'],
  ],
  [
    'by cheque: nobody can promise the post',
    { reglements: [reglement({ type: 'CHQOUT' })] },
    {},
    ['reglement_cheque, date_estimee 2026-03-27'],
  ],
  [
    'by cheque, whose papers are still to be given',
    { typeAvoirs: 'INDISPO', reglements: [reglement({ type: 'CHQOUT' })] },
    { isSansPapiers: true, fromSimulation: true },
    ['✓ ui.etat.acceptee', 'reglement_cheque, apres_papiers_cheque'],
    'papiers',
  ],
  [
    "to the saver's notary",
    { ...NOTAIRE, dateNumerisation: '2026-03-02' },
    {},
    ['reglement, date_estimee 2026-03-27', 'reception_tiers, date_estimee 2026-03-31'],
  ],
  [
    'of money lent to the employer, which we pay back',
    { reglements: [reglement({})], instructions: [ccb] },
    {},
    ['reglement, date_estimee 2026-03-27', 'reception, date_estimee 2026-03-31'],
  ],
  [
    'by the employer alone',
    { reglements: [employeur], instructions: [ccb] },
    {},
    ['paiement, label_ent_pay_detail, date_estimee 2026-03-27'],
  ],
  [
    'waits for a price',
    { instructions: [uneInstruction({ sensDeclenchement: 'PLANCHER' })] },
    {},
    ['reglement', 'reception'],
    'seuil',
  ],
  [
    'whose papers are still to be given, before it is ordered',
    { typeAvoirs: 'INDISPO' },
    { isSansPapiers: true, fromSimulation: true },
    ['✓ ui.etat.acceptee', 'reglement', 'reception, apres_papiers'],
    'papiers',
  ],
  [
    'that needs papers',
    { typeAvoirs: 'INDISPO', dateNumerisation: '2026-03-02' },
    { isSansPapiers: true, isAlertOfac: true },
    ['✓ ui.etat.acceptee, reference', '… paiement, attente_ofac', 'reception'],
    'naissance',
  ],
  [
    'that needs papers, on an account whose payments are held back',
    { typeAvoirs: 'INDISPO', dateNumerisation: '2026-03-02' },
    { isSansPapiers: true, isOppose: true },
    ['✓ ui.etat.acceptee, reference', '… paiement, opposition', 'reception'],
    'inconnue',
  ],
  [
    'paid out, whatever was held before',
    { statut: 'CPTA', reglements: [emis] },
    { isAlertOfac: true, isInconnu: true },
    ['✓ reglement, date 2026-03-26, reference', 'reception, date_estimee 2026-03-30'],
  ],
  [
    'that has arrived',
    { statut: 'CPTA', reglements: [reglement({ dateEmission: '2026-03-16' })] },
    {},
    ['✓ reglement, date 2026-03-16', '✓ reception, date 2026-03-18'],
  ],
  [
    'that has arrived, but for the part of the employer',
    {
      statut: 'CPTA',
      datePrevReglementCCB: '2026-04-24',
      reglements: [reglement({ dateEmission: '2026-03-16' }), employeur],
    },
    {},
    ['✓ reglement, date 2026-03-16', '✓ reception, date 2026-03-18', 'reglement_employeur, date_estimee 2026-04-24'],
  ],
  [
    'that the employer has made: nobody else knows when and where it arrives',
    { statut: 'OK', reglements: [reglement({ type: 'ENTPAY', dateEmission: '2026-03-16' })] },
    {},
    ['✓ reglement_employeur, date 2026-03-16'],
  ],
  [
    'of available money to a notary whose account is still awaited',
    NOTAIRE,
    { isSansPapiers: true },
    ['… paiement, attente_notaire', 'reception_tiers, apres_papiers'],
    'papiers',
  ],
  [
    'that should arrive today, and has not left',
    { statut: 'CPTA', datePrevReglementFCP: '2026-03-18', reglements: [reglement({ bban: '1' })] },
    {},
    ['reglement', 'reception'],
  ],
  [
    'that should have arrived yesterday, and has not left',
    { statut: 'CPTA', datePrevReglementFCP: '2026-03-17', reglements: [reglement({ bban: '1' })] },
    {},
    ['… paiement, en_retard', 'reception'],
  ],
  [
    'that never left, however long ago it should have',
    { statut: 'CPTA', datePrevReglementFCP: '2023-03-08', reglements: [reglement({ bban: '1' })] },
    {},
    ['… paiement, en_retard', 'reception'],
  ],
  [
    'of which the employer has not made its part',
    { statut: 'CPTA', datePrevReglementFCP: '2026-03-12', reglements: [employeur] },
    {},
    ['… paiement, en_retard'],
  ],
  [
    'booked years ago, with holes',
    { statut: 'CPTA', datePrevReglementFCP: '2023-03-08' },
    { warningIban: true },
    ['✓ reglement', '✓ reception'],
  ],
  [
    'booked years ago, its day unknown',
    { statut: 'CPTA', datePrevReglementFCP: undefined, dateComptabilisation: '2023-03-05' },
    {},
    ['✓ reglement', '✓ reception'],
  ],
  [
    'whose record names none, after 14 open days',
    { statut: 'CPTA', datePrevReglementFCP: '2026-02-27' },
    {},
    ['reglement', 'reception'],
  ],
  [
    'whose record names none, after 15',
    { statut: 'CPTA', datePrevReglementFCP: '2026-02-26' },
    {},
    ['✓ reglement', '✓ reception'],
  ],
  [
    'booked today, its day unknown',
    { statut: 'CPTA', datePrevReglementFCP: undefined, dateComptabilisation: new Date().toISOString() },
    {},
    ['reglement', 'reception'],
  ],
])('a payment %s', (_, changes, contexte, expected, sansDate) => {
  const operation = rachat(changes);
  expect(etapes(operation, contexte)).toEqual(expected);
  // So does the page on which it is ordered.
  if (operation.statut !== 'CPTA')
    expect(getStatutRachat(operation, { ...contexte, fromSimulation: true }).paiements[0].sansDate).toBe(sansDate);
});

test.each<[string, Partial<Operation>, ContexteRachat, string]>([
  ['nothing else', {}, {}, 'papiers'],
  ['birth data', {}, { isAlertOfac: true }, 'naissance'],
  ['a price', { instructions: [uneInstruction({ sensDeclenchement: 'PLANCHER' })] }, {}, 'seuil'],
  ['a debt', { reglements: [reglement({ type: 'CREANCE' }), reglement({})] }, {}, 'dette'],
  ['a notary, and birth data', { ...NOTAIRE, typeAvoirs: 'DISPO' }, { isAlertOfac: true }, 'naissance'],
  [
    'an account that is still being checked',
    { reglements: [reglement({})] },
    { isCompteAVerifier: true, isPremierCompte: true },
    'inconnue',
  ],
])('what holds a withdrawal longest, beside its papers: %s', (_, changes, contexte, sansDate) => {
  const avant = { ...contexte, isSansPapiers: true, fromSimulation: true };
  expect(getStatutRachat(rachat({ typeAvoirs: 'INDISPO', ...changes }), avant).paiements[0].sansDate).toBe(sansDate);
});

test.each([
  ['Easter', '2026-04-02', '2026-04-08'],
  ['1 May', '2026-04-30', '2026-05-05'],
  ['Ascension Day', '2026-05-13', '2026-05-18'],
  ['Christmas', '2026-12-24', '2026-12-29'],
  ['New Year', '2026-12-31', '2027-01-05'],
])('money that leaves just before %s arrives two days later on which banks work', (_, jour, arrivee) => {
  const prevu = rachat({ datePrevReglementFCP: jour });
  expect(etapes(prevu)).toEqual([`reglement, date_estimee ${jour}`, `reception, date_estimee ${arrivee}`]);
  expect(getStatutRachat(prevu, { fromSimulation: true }).arrivee).toBe(arrivee);
  const parti = rachat({ statut: 'CPTA', reglements: [reglement({ dateEmission: jour })] });
  expect(etapes(parti)).toEqual([`✓ reglement, date ${jour}`, `reception, date_estimee ${arrivee}`]);
});

test('what creditors are paid is not told as paid to the saver', () => {
  const payes = (...reglements: Partial<Reglement>[]) => {
    const parties = reglements.map((un, i) => reglement({ dateEmission: '2026-03-18', id: `R${i + 1}`, ...un }));
    return getStatutRachat(rachat({ statut: 'CPTA', reglements: parties }), {}).paiements.map(({ id, montant, emis }) =>
      [id, montant, emis].join(' '),
    );
  };
  const dette = { type: 'CREANCE', montant: 700.5 } as const;
  expect(payes(dette, { type: 'CHQOUT', montant: 1737.4 })).toEqual(['R2 1737.4 2026-03-18']);
  expect(payes(dette, { type: 'ENTPAY', montant: 20 }, { montant: 5, dateEmission: undefined })).toEqual([
    'R3 5 ',
    'R2 20 2026-03-18',
  ]);
  expect(payes(dette)).toEqual(['R1 700.5 2026-03-18']);
});

test.each<[string, Partial<Operation>, string, string?]>([
  ['weeks, while they are read', { statut: 'FIN_SAISIE' }, 'papiers', 'apres_papiers'],
  ['no weeks from an employer', { statut: 'FIN_SAISIE', instructions: [ccb] }, 'papiers'],
  ['nothing once it is accepted', { statut: 'VALIDE' }, 'inconnue'],
])('an early release whose papers are there, and that has no day yet: %s', (_, changes, sansDate, suite) => {
  const papiers = { typeAvoirs: 'INDISPO', dateNumerisation: '2026-03-02', datePrevReglementFCP: undefined } as const;
  const operation = rachat({ ...papiers, ...changes });
  expect(getStatutRachat(operation, {}).paiements[0].sansDate).toBe(sansDate);
  expect(getSuite(operation, {})?.key).toBe(suite && TIMELINE + suite);
});

test.each([
  ['Attendu', 'pieces_attendues'],
  ['Rejete', 'piece_refusee'],
])('an early release tells of its papers: %s', (statut, attendu) => {
  const operation = rachat({ typeAvoirs: 'INDISPO', dateNumerisation: '2026-03-02', statut: 'FIN_SAISIE' });
  const piecesJustif = [{ pieceId: '1', packId: '1', codePiece: 'PASSEPORT', statut }];
  const ds: Demande = { id: '1', statut: 'ATT_PJ', activites: [{ piecesJustif }] };
  expect(dessin(getEtapesOperation(operation, { ds })).slice(0, 2)).toEqual([
    `… ui.etat.papiers, ${attendu}`,
    'ui.etat.acceptee, reference',
  ]);
});

test.each([
  ['INT', 'SOUS', '2026-03-26', ['suite.placement 2026-03-26', 'reglement 2026-03-27', 'reception 2026-03-31']],
  ['ECHLEG', 'ECHLEG', '2026-03-31', ['reglement 2026-03-27', 'reception 2026-03-31', 'suite.placement 2026-03-31']],
] as const)('of a letter (%s) what comes first stands first', (casDeGestion, type, datePrevComptaFCP, expected) => {
  const operation = rachat({ casDeGestion, type, datePrevComptaFCP, reglements: [reglement({})] });
  expect(etapes(operation).map((etape) => etape.replace('suivi#', '').replace(', date_estimee', ''))).toEqual(expected);
});

const source = uneInstruction({ indicateurArbitrage: 'Source', nombreDeParts: 3, derniereVl: 10.005 });
const cible = uneInstruction({ indicateurArbitrage: 'Cible', idFonds: '104' });
const vendu = { dateVlReel: '2026-03-23', vlReel: 10 };
const VL = [{ fondsDto: { id: '101', libelle: '' }, dateProchaineVL: '2026-03-23', dateDenouement: '2026-03-25' }];

test.each<[string, Partial<Operation>, string[]]>([
  [
    'is expected',
    { instructions: [source, cible] },
    ['rachat_part_estimee 2026-03-23, nb_part', 'souscription_cible, date_estimee 2026-03-25', 'comptabilisation'],
  ],
  [
    'is late',
    { instructions: [{ ...source, dateVlExecution: '2026-03-12', dateDenouement: '2026-03-16' }, cible] },
    ['rachat_part, nb_part', 'souscription_cible', 'comptabilisation'],
  ],
  [
    'waits for a price',
    { instructions: [{ ...source, sensDeclenchement: 'PLANCHER' }, cible] },
    ['rachat_part, nb_part', 'souscription_cible', 'comptabilisation'],
  ],
  [
    'has sold',
    { instructions: [{ ...source, ...vendu, dateDenouement: '2026-03-25' }, cible] },
    ['✓ rachat_part_ok_mono_source 2026-03-23', 'souscription_cible_estimee 2026-03-25', 'comptabilisation'],
  ],
  [
    'has sold, and tells no day of purchase',
    { instructions: [{ ...source, ...vendu }, cible] },
    ['✓ rachat_part_ok_mono_source 2026-03-23', 'souscription_cible', 'comptabilisation'],
  ],
  [
    'has sold one fund of two',
    { instructions: [{ ...source, ...vendu }, { ...source, idFonds: '102' }, cible] },
    ['rachat_part_estimee 2026-03-23, nb_part', 'souscription_cible, date_estimee 2026-03-25', 'comptabilisation'],
  ],
  [
    'is booked',
    {
      statut: 'CPTA',
      dateComptabilisation: '2026-03-26',
      instructions: [
        { ...source, ...vendu },
        { ...cible, ...vendu },
      ],
    },
    [
      '✓ rachat_part_ok_mono_source 2026-03-23',
      '✓ souscription_cible_ok 2026-03-23',
      '✓ comptabilisation, date 2026-03-26',
    ],
  ],
  ['has no instructions', {}, ['rachat_part', 'souscription_cible', 'comptabilisation']],
])('a switch that %s', (_, changes, expected) => {
  const operation = uneOperation({ type: 'ARB', ...changes });
  expect(dessin(getEtapesOperation(operation, { fondsVl: VL })).slice(1)).toEqual(expected);
});

test.each([
  // The price of Friday is known on Monday.
  ['2026-03-28', 'rachat_part_estimee 2026-03-27', 'souscription_cible_prix 2026-03-27'],
  ['2026-03-30', 'rachat_part', 'souscription_cible'],
])('a price day stands until its price is known: on %s', (aujourdhui, vente, achat) => {
  vi.setSystemTime(new Date(aujourdhui));
  const prix = { dateVlExecution: VENDREDI, dateDenouement: '2026-03-31' };
  const dire = (...instructions: Operation['instructions'] & object) =>
    etapes(uneOperation({ type: 'ARB', instructions })).map((etape) => etape.split(',')[0]);
  expect(dire({ ...source, ...prix }, cible)[0]).toBe(vente);
  expect(dire({ ...source, ...vendu, dateDenouement: '2026-03-25' }, { ...cible, ...prix })[1]).toBe(achat);
});

const paye = (type: Reglement['type']) => ({ reglements: [reglement({ type, montant: 100 })] });
test.each<[string, Partial<Operation>, string[]]>([
  [
    'by cheque',
    { statut: 'FIN_SAISIE', ...paye('CHQIN'), datePrevComptaFCP: '2026-03-24' },
    ['… suivi#suite.cheque', 'suivi#etape.placement'],
  ],
  [
    'by card that is paid',
    { ...paye('CBQIN'), datePrevComptaFCP: '2026-03-24' },
    ['✓ suivi#etape.carte', 'suivi#suite.placement 2026-03-24'],
  ],
  [
    'that is placed',
    { statut: 'CPTA', dateComptabilisation: VENDREDI, ...paye('PRELEV') },
    ['✓ suivi#etape.prelevement', '✓ suivi#etape.placement, date 2026-03-27'],
  ],
  [
    'that the employer pays',
    {
      reglements: [reglement({ type: 'PRELEV', particularite: 'ENTREPRISE', montant: 100 })],
      datePrevComptaFCP: '2026-03-24',
    },
    ['suivi#suite.placement 2026-03-24'],
  ],
  [
    'whose days have passed',
    { ...paye('PRELEV'), datePrevReglementFCP: '2026-03-10', datePrevComptaFCP: '2026-03-12' },
    ['suivi#etape.prelevement', 'suivi#etape.placement'],
  ],
  [
    'of the employer that is placed',
    { casDeGestion: 'INT', datePrevComptaFCP: '2026-04-02', instructions: [uneInstruction()] },
    ['suivi#suite.placement 2026-04-02'],
  ],
  [
    'by cheque and by debit: each is told with its amount, and nothing is debited before the cheque has come',
    {
      statut: 'FIN_SAISIE',
      reglements: [...paye('PRELEV').reglements, ...paye('CHQIN').reglements],
      datePrevComptaFCP: VENDREDI,
    },
    ['… suivi#suite.cheque, montant', 'suivi#etape.prelevement, montant', 'suivi#etape.placement'],
  ],
  ['that was cancelled', { statut: 'ANNULE', ...paye('CBQIN') }, []],
  [
    'that was cancelled once its cheque had come: it is paid back',
    {
      statut: 'ANNULE',
      reglements: [...paye('CHQIN').reglements, ...paye('CHQOUT').reglements],
      datePrevReglementFCP: VENDREDI,
    },
    ['reglement_cheque, montant, date_estimee 2026-03-27'],
  ],
  [
    'that was cancelled, and should have been paid back by yesterday',
    {
      statut: 'ANNULE',
      reglements: [...paye('CHQIN').reglements, ...paye('CHQOUT').reglements],
      datePrevReglementFCP: '2026-03-17',
    },
    ['… paiement, en_retard, montant'],
  ],
  [
    'that was cancelled once its card and its cheque had paid: each goes back the way it came',
    {
      statut: 'ANNULE',
      reglements: (['CBQIN', 'CHQIN', 'CBQOUT', 'CHQOUT'] as const).flatMap((type) => paye(type).reglements),
      datePrevReglementFCP: VENDREDI,
    },
    ['reglement_carte, montant, date_estimee 2026-03-27', 'reglement_cheque, montant, date_estimee 2026-03-27'],
  ],
  [
    'that is back on the card',
    {
      statut: 'ANNULE',
      reglements: [
        ...paye('CBQIN').reglements,
        reglement({ type: 'CBQOUT', montant: 100, dateEmission: '2026-03-12' }),
      ],
    },
    ['✓ reglement_carte, montant, date 2026-03-12'],
  ],
])('money %s', (_, changes, expected) => expect(etapes(uneOperation(changes))).toEqual(expected));

test('an account that orders name gets their money until it has arrived', () => {
  const vers = (bban: string, changes: Partial<Reglement> = {}) =>
    reglement({ particularite: 'INDIV', iso: 'FR76', bban, montant: 100.1, ...changes });
  const comptes = getVersComptes([
    rachat({ statut: 'CPTA', reglements: [vers('1'), employeur] }),
    rachat({ statut: 'CPTA', reglements: [vers('1', { montant: 0.2, dateEmission: '2026-03-18' })] }),
    rachat({ reglements: [vers('2')] }),
    rachat({ reglements: [vers('3', { montant: undefined })] }),
    rachat({ statut: 'CPTA', reglements: [reglement({ type: 'CHQOUT', montant: 50.5 })] }),
    // A payment that is paid back.
    rachat({ type: 'SOUS', statut: 'ANNULE', reglements: [reglement({ type: 'CHQIN' }), vers('6')] }),
    // Arrived, to the account of the day, and to a notary.
    rachat({ statut: 'CPTA', reglements: [vers('4', { dateEmission: '2026-03-17' })] }),
    rachat({ reglements: [reglement({ particularite: 'INDIV', montant: 5 })] }),
    rachat({ ...NOTAIRE, reglements: [vers('5')] }),
  ]);
  expect(comptes).toEqual([
    { iban: 'FR761', montant: 100.3, isEstime: false },
    { iban: 'FR762', montant: 100.1, isEstime: true },
    { iban: 'FR763', montant: undefined, isEstime: true },
    { iban: '', montant: 50.5, isEstime: false },
    { iban: 'FR766', montant: 100.1, isEstime: false },
  ]);
});

test("the saver's account is still debited by payments under way, and by none that is paid back", () => {
  const payer = (statut: Operation['statut'], bban: string, rendu: Reglement[] = []) =>
    uneOperation({ statut, reglements: [reglement({ type: 'CHQIN' }), reglement({ type: 'PRELEV', bban }), ...rendu] });
  const entreprise = reglement({ type: 'PRELEV', particularite: 'ENTREPRISE', bban: '3' });
  const operations = [payer('VALIDE', '1', [entreprise]), payer('ANNULE', '2', [reglement({ type: 'CHQOUT' })])];
  expect(getComptesDebites(operations)).toEqual([{ iban: '1', nombre: 1 }]);
});

test('a payment has left when its operation is over, whatever its own record lacks', () =>
  expect(etapes(rachat({ statut: 'OK', reglements: [reglement({ bban: '1' })] }))).toEqual([
    '✓ reglement',
    '✓ reception',
  ]));

test('a withdrawal whose papers are awaited stays under way, however long ago it was booked', () => {
  const operation = rachat({ statut: 'CPTA', datePrevReglementFCP: '2026-01-05', dateComptabilisation: '2026-01-04' });
  const ds = { id: '1', activites: [] } as unknown as Demande;
  expect([isEnCours(operation, { ds }), isEnCours(operation, {})]).toEqual([true, false]);
});
