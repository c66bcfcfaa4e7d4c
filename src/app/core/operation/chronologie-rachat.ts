import { isQuotidien } from '../fonds/fonds.model';
import { type Demande } from '../demandes/demandes.model';
import { addWorkingDaysToDate, getAujourdhui, getJour } from '../utils/dates';
import { getSomme } from '../utils/money';
import {
  type EtapeOperation,
  getEtapeDemande,
  getOrdreSeuil,
  isAcceptee,
  isComptabilisee,
  type LigneEtape,
  TIMELINE,
} from './chronologie';
import { type Operation } from './operation.model';
import { getReglements } from './reglements';

/** Working days from the payment until the money is on the saver's account. */
const JOURS_BANQUE = 2;
/** Working days from the booking after which a payment has left, even where no record tells its day. */
const JOURS_PAIEMENT = 15;
const getArrivee = (paiement: string) => addWorkingDaysToDate(paiement, JOURS_BANQUE);

/** What holds a payment back, or not. Something that could not be asked is not known: then no day is promised. */
export interface ContexteRachat {
  ds?: Demande;
  /** There is no account to pay to. */
  warningIban?: boolean;
  warningIbanInter?: boolean;
  isAlertOfac?: boolean;
  /** Larger withdrawals are checked first; 0 for no such amount. */
  mtRetentionRachat?: number;
  isInconnu?: boolean;
  /** Shown before the order leaves. */
  fromSimulation?: boolean;
}

/** Where a withdrawal stands. */
export interface RachatTimelineInfo {
  idOperation: string;
  /** Available savings; an early release has papers and a file. */
  isRachatDispo: boolean;
  demandeValide: boolean;
  receptionPiece?: string;
  isDossierEnAttente: boolean;
  isSeuil: boolean;
  isSeuilValidated: boolean;
  hasFondNonQuotidien: boolean;
  emissionReglement: boolean;
  datePrevReglement?: string;
  /** The day after which it counts as paid, once booked. */
  regleLe: Date | string;
  idReglement?: string;
  /** Kept for somebody whom the saver owes. */
  reglementEnCreance: boolean;
  containsEntPay: boolean;
  isFullEntPay: boolean;
  /** Money lent to the employer, who pays it back. */
  isCCB: boolean;
  isPartielCCB: boolean;
  warningIban: boolean;
  hasAlerteRetentionRachat: boolean;
  oiCompta: boolean;
}

export function opRachatToTimeline(
  operation: Operation,
  ds?: Demande,
  warningIban = false,
  mtRetentionRachat = 0,
): RachatTimelineInfo {
  const { reglements = [], instructions = [] } = operation;
  const emis = reglements.find(({ dateEmission }) => !!dateEmission);
  const seuil = getOrdreSeuil(operation);
  const isRachatDispo = operation.typeAvoirs === 'DISPO';
  const ccb = instructions.filter(({ nomFonds, idFonds }) => `${nomFonds} ${idFonds}`.includes('CCB'));
  const montant = getSomme(
    instructions.map(({ nombreDeParts = 0, derniereVl = 0 }) => getSomme([nombreDeParts * derniereVl])),
  );
  const employeur = reglements.filter(({ type }) => type === 'ENTPAY');
  return {
    idOperation: operation.idOpeInd,
    isRachatDispo,
    demandeValide: isAcceptee(operation),
    receptionPiece: operation.dateNumerisation,
    isDossierEnAttente: ds?.statut === 'ATT_PJ',
    isSeuil: !!seuil,
    isSeuilValidated: !!seuil?.dateVlExecution,
    hasFondNonQuotidien: instructions.some(({ periodVLFonds }) => !isQuotidien(periodVLFonds)),
    emissionReglement: !!emis,
    datePrevReglement: emis?.dateEmission ?? operation.datePrevReglementFCP ?? operation.datePrevReglementCCB,
    regleLe:
      operation.datePrevReglementFCP ??
      operation.datePrevReglementCCB ??
      addWorkingDaysToDate(operation.dateComptabilisation ?? operation.dateDeLaDemande, JOURS_PAIEMENT),
    idReglement: emis?.id,
    reglementEnCreance: reglements.some(({ type }) => type === 'CREANCE'),
    containsEntPay: employeur.length > 0,
    isFullEntPay: employeur.length > 0 && employeur.length === reglements.length,
    isCCB: ccb.length > 0 && ccb.length === instructions.length,
    isPartielCCB: ccb.length > 0 && ccb.length < instructions.length,
    warningIban,
    hasAlerteRetentionRachat: isRachatDispo && mtRetentionRachat > 0 && montant >= mtRetentionRachat,
    oiCompta: isComptabilisee(operation),
  };
}

/** The timeline of a withdrawal: the request or the file, the payment, the money on the account. */
export function getEtapesRachat(
  operation: Operation,
  statut: RachatTimelineInfo,
  contexte: ContexteRachat = {},
): EtapeOperation[] {
  const emis = statut.emissionReglement;
  const isFini = statut.oiCompta && isRegle(statut);
  const receptionVisible = emis || !(statut.isCCB && statut.isFullEntPay);
  const jour = getJourPaiement(statut, contexte);
  const reception: EtapeOperation = {
    titre: { key: `${TIMELINE}reception${getArriveeChez(operation)}` },
    lignes: jour
      ? [
          {
            key: `${TIMELINE}${isFini ? 'date' : 'date_estimee'}`,
            date: getArrivee(jour),
          },
        ]
      : [],
    atteinte: isFini,
  };
  return [
    ...getEtapesDossier(operation, statut, contexte),
    getEtapeReglement(statut, contexte),
    ...(receptionVisible ? [reception] : []),
  ];
}

/** Where the money arrives, when it is not the saver's account. */
function getArriveeChez(operation: Operation): string {
  const reglements = getReglements(operation);
  if (reglements === 'tiers') return '_tiers';
  const parNous = reglements.filter(({ type }) => !['ENTPAY', 'CREANCE'].includes(type));
  return parNous.length && parNous.every(({ type }) => type === 'CHQOUT') ? '_cheque' : '';
}

function getEtapesDossier(
  connue: Operation,
  { isRachatDispo, demandeValide, receptionPiece, isDossierEnAttente }: RachatTimelineInfo,
  { fromSimulation }: ContexteRachat,
): EtapeOperation[] {
  // Nothing has a reference before it is recorded.
  const operation = fromSimulation ? { ...connue, idOpeInd: '' } : connue;
  if (isRachatDispo) return [getEtapeDemande(operation)];
  const papiers = isDossierEnAttente
    ? { titre: { key: 'ui.etat.papiers' }, lignes: [{ key: `${TIMELINE}pieces_attendues` }], enAttente: true }
    : {
        titre: { key: `${TIMELINE}reception_pieces` },
        lignes: receptionPiece ? [{ key: `${TIMELINE}date`, date: receptionPiece }] : [],
      };
  return [
    { ...papiers, atteinte: !isDossierEnAttente && !!receptionPiece },
    {
      titre: { key: 'ui.etat.acceptee' },
      lignes: operation.idOpeInd ? [{ key: `${TIMELINE}reference`, reference: operation.idOpeInd }] : [],
      atteinte: demandeValide,
    },
  ];
}

function getEtapeReglement(statut: RachatTimelineInfo, contexte: ContexteRachat): EtapeOperation {
  const emis = statut.emissionReglement;
  const attend = isAttendu(statut);
  const retenue = getRetenue(statut, contexte);
  const jour = getJourPaiement(statut, contexte);
  const titre = { key: `${TIMELINE}reglement` };
  return {
    titre: retenue ?? titre,
    lignes: [
      ...(!retenue && jour ? [{ key: `${TIMELINE}${emis ? 'date' : 'date_estimee'}`, date: jour }] : []),
      ...(emis && statut.idReglement ? [{ key: `${TIMELINE}reference`, reference: statut.idReglement }] : []),
      ...(attend && !retenue && statut.hasAlerteRetentionRachat ? [{ key: `${TIMELINE}retention` }] : []),
      ...(attend && !isBloque(statut, contexte) && !statut.containsEntPay && statut.isPartielCCB
        ? [{ key: `${TIMELINE}ccb_partiel` }]
        : []),
    ],
    atteinte: isRegle(statut),
    enAttente: attend && (!!contexte.isAlertOfac || statut.isPartielCCB || statut.hasAlerteRetentionRachat),
    seuil: statut.isSeuil,
    seuilPasse: statut.isSeuilValidated,
  };
}

/** What is booked promises no payment, and asks for nothing: its record may have holes. */
const isAttendu = ({ emissionReglement, oiCompta }: RachatTimelineInfo) => !emissionReglement && !oiCompta;

/** The payment has left, or was due long ago. */
const isRegle = ({ emissionReglement, oiCompta, regleLe }: RachatTimelineInfo) =>
  emissionReglement || (oiCompta && getJour(regleLe) < getJour(getAujourdhui()));

const isBloque = (statut: RachatTimelineInfo, { isAlertOfac }: ContexteRachat) =>
  !!isAlertOfac || statut.reglementEnCreance;

/** Why the money is not simply paid to the saver's account: the first reason counts. */
function getRetenue(statut: RachatTimelineInfo, contexte: ContexteRachat): LigneEtape | undefined {
  if (!isAttendu(statut)) return undefined;
  const raisons: [boolean | undefined, string][] = [
    [contexte.isAlertOfac, 'attente_ofac'],
    [statut.reglementEnCreance, 'attente_creance'],
    [statut.isFullEntPay, 'label_ent_pay_detail'],
    [statut.containsEntPay, 'label_ent_pay_partiel_detail'],
    [statut.isCCB, 'ccb'],
    [statut.warningIban, 'iban_absent'],
    [contexte.warningIbanInter, 'iban_international'],
  ];
  const raison = raisons.find(([isVraie]) => isVraie);
  return raison && { key: TIMELINE + raison[1] };
}

/** The day of the payment, where one can be told. */
function getJourPaiement(statut: RachatTimelineInfo, contexte: ContexteRachat): string | undefined {
  if (statut.reglementEnCreance) return undefined;
  if (!isAttendu(statut)) return statut.emissionReglement ? statut.datePrevReglement : undefined;
  // What is only simulated has no papers yet of its own.
  const isSansPapiers =
    !contexte.fromSimulation && !statut.isRachatDispo && !statut.receptionPiece && !statut.demandeValide;
  const isRetenu =
    contexte.isAlertOfac || contexte.isInconnu || statut.warningIban || statut.isSeuil || statut.isDossierEnAttente;
  return isRetenu || isSansPapiers ? undefined : statut.datePrevReglement;
}

/** What comes next of a withdrawal, in one line: why it waits, or the day on which it is paid. */
export const getSuiteRachat = (statut: RachatTimelineInfo, contexte: ContexteRachat): LigneEtape | undefined =>
  getRetenue(statut, contexte) ?? getAnnoncePaiement(statut, contexte).at(0);

/** When the money is there, or has left, said in a line or two: the day, or why there is none. */
export function getAnnoncePaiement(statut: RachatTimelineInfo, contexte: ContexteRachat): LigneEtape[] {
  const { emissionReglement: emis, isFullEntPay, isCCB, isSeuil, isSeuilValidated } = statut;
  const attend = isAttendu(statut);
  const date = getJourPaiement(statut, contexte);
  const par = isFullEntPay ? 'ent_pay_' : isCCB ? 'ccb_' : '';
  const jour = date && (emis || par ? date : getArrivee(date));
  return [
    ...(jour ? [{ key: `${TIMELINE}date_${emis ? 'emission' : `${par}previsionnel`}`, date: jour }] : []),
    ...(attend && isSeuil && !isSeuilValidated ? [{ key: `${TIMELINE}seuil_attendu` }] : []),
    ...(attend && statut.hasFondNonQuotidien && !isFullEntPay && !isCCB
      ? [{ key: `${TIMELINE}fonds_non_quotidien` }]
      : []),
  ];
}
