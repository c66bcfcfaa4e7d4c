import { isQuotidien } from '../fonds/fonds.model';
import { type Demande } from '../demandes/demandes.model';
import { addWorkingDaysToDate, getAujourdhui, getAVenir, getJour } from '../utils/dates';
import { getSomme } from '../utils/money';
import {
  type EtapeOperation,
  getEtapeDemande,
  getOrdreSeuil,
  isAcceptee,
  isComptabilisee,
  isSansPapiers,
  type LigneEtape,
  TIMELINE,
} from './chronologie';
import { type Operation } from './operation.model';
import { isPourTiers } from './reglements';

/** Working days from the payment until the money is on the saver's account. */
const JOURS_BANQUE = 2;
/** Working days from the booking after which a payment has left, even where no record tells its day. */
const JOURS_PAIEMENT = 15;
const getArrivee = (paiement: string) => addWorkingDaysToDate(paiement, JOURS_BANQUE);

/** Reasons that may hold a payment back. One that could not be asked for is not known: then no day is promised. */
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

/** Where the payment of a withdrawal stands. */
export function getStatutRachat(operation: Operation, contexte: ContexteRachat = {}) {
  const { reglements = [], instructions = [], datePrevReglementFCP, datePrevReglementCCB: jourCCB } = operation;
  const { ds, warningIban, isAlertOfac, mtRetentionRachat = 0, isInconnu, fromSimulation } = contexte;
  const emis = reglements.find(({ dateEmission }) => !!dateEmission);
  const isFini = isComptabilisee(operation);
  const isDispo = operation.typeAvoirs === 'DISPO';
  const isSeuil = !!getOrdreSeuil(operation);
  const hasDette = reglements.some(({ type }) => type === 'CREANCE');
  const nbEmployeur = reglements.filter(({ type }) => type === 'ENTPAY').length;
  /** Money lent to the employer, who pays it back. */
  const nbCCB = instructions.filter(({ nomFonds, idFonds }) => `${nomFonds} ${idFonds}`.includes('CCB')).length;
  const montant = getSomme(
    instructions.map(({ nombreDeParts = 0, derniereVl = 0 }) => getSomme([nombreDeParts * derniereVl])),
  );
  const prevu = datePrevReglementFCP ?? jourCCB;
  const regleLe =
    prevu ?? addWorkingDaysToDate(operation.dateComptabilisation ?? operation.dateDeLaDemande, JOURS_PAIEMENT);
  // A simulated withdrawal has no papers yet of its own.
  const isAProuver = ds?.statut === 'ATT_PJ' || (!fromSimulation && isSansPapiers(operation));
  const isRetenu = isAlertOfac || isInconnu || warningIban || isSeuil || isAProuver;
  /** A booked withdrawal promises no payment, and asks for nothing: its record may have holes. */
  const isAttendu = !emis && !isFini;
  const isPartielCCB = nbCCB > 0 && nbCCB < instructions.length;
  const jour = emis ? emis.dateEmission : isAttendu && !isRetenu ? getAVenir(prevu) : undefined;
  return {
    emis,
    isAttendu,
    isDispo,
    isSeuil,
    hasDette,
    isParEmployeur: nbEmployeur > 0 && nbEmployeur === reglements.length,
    isEnPartieParEmployeur: nbEmployeur > 0 && nbEmployeur < reglements.length,
    isCCB: nbCCB > 0 && nbCCB === instructions.length,
    isPartielCCB,
    /** A fund has no price each day. */
    isVariable: instructions.some(({ periodVLFonds }) => !isQuotidien(periodVLFonds)),
    /** The withdrawal is checked first, for its size. */
    isVerifie: isDispo && mtRetentionRachat > 0 && montant >= mtRetentionRachat,
    /** The payment has left, or was due long ago. */
    isRegle: !!emis || operation.statut === 'OK' || (isFini && getJour(regleLe) < getJour(getAujourdhui())),
    /** The day of the payment, where one can be told; the employer pays its part on another. */
    jour: hasDette ? undefined : jour,
    jourCCB: isPartielCCB && isAttendu && !isRetenu && datePrevReglementFCP ? getAVenir(jourCCB) : undefined,
  };
}

/** The timeline of a withdrawal: the request or the file, the payment, the money on the account. */
export function getEtapesRachat(operation: Operation, contexte: ContexteRachat = {}): EtapeOperation[] {
  const statut = getStatutRachat(operation, contexte);
  const { emis, isRegle, jour, jourCCB } = statut;
  const isFini = isComptabilisee(operation) && isRegle;
  const retenue = getRetenue(statut, contexte);
  const attend = statut.isAttendu;
  const lignes: (LigneEtape | false | undefined)[] = [
    !!jour && { key: `${TIMELINE}${emis ? 'date' : 'date_estimee'}`, date: jour },
    !!emis?.id && { key: `${TIMELINE}reference`, reference: emis.id },
    attend && !retenue && statut.isVerifie && { key: `${TIMELINE}retention` },
    attend && !retenue && !!jour && statut.isVariable && { key: `${TIMELINE}fonds_non_quotidien` },
    attend && !retenue && statut.isPartielCCB && { key: `${TIMELINE}ccb_partiel` },
    !!jourCCB && { key: `${TIMELINE}date_ccb_previsionnel`, date: jourCCB },
  ];
  return [
    ...getEtapesDossier(operation, statut.isDispo, contexte),
    {
      titre: retenue ?? { key: `${TIMELINE}reglement` },
      lignes: lignes.filter((ligne) => !!ligne),
      atteinte: isRegle,
      enAttente: attend && (!!contexte.isAlertOfac || statut.isPartielCCB || statut.isVerifie),
      seuil: statut.isSeuil,
      seuilPasse: !!getOrdreSeuil(operation)?.dateVlExecution,
    },
    ...(!isPourDettes(operation) && (emis || !(statut.isCCB && statut.isParEmployeur))
      ? [
          {
            titre: { key: `${TIMELINE}reception${getLieu(operation)}` },
            lignes: jour ? [{ key: `${TIMELINE}${isFini ? 'date' : 'date_estimee'}`, date: getArrivee(jour) }] : [],
            atteinte: isFini,
          },
        ]
      : []),
  ];
}

/** Whether the creditors get all of it. */
const isPourDettes = ({ reglements = [] }: Operation) =>
  reglements.length > 0 && reglements.every(({ type }) => type === 'CREANCE');

/** Where the money arrives, when it is not the saver's account. */
function getLieu(operation: Operation): string {
  if (isPourTiers(operation)) return '_tiers';
  const parNous = (operation.reglements ?? []).filter(({ type }) => !['ENTPAY', 'CREANCE'].includes(type));
  return parNous.length && parNous.every(({ type }) => type === 'CHQOUT') ? '_cheque' : '';
}

function getEtapesDossier(connue: Operation, isDispo: boolean, { ds, fromSimulation }: ContexteRachat) {
  // Nothing has a reference before it is recorded.
  const operation = fromSimulation ? { ...connue, idOpeInd: '' } : connue;
  if (isDispo) return [getEtapeDemande(operation)];
  const { idOpeInd: reference, dateNumerisation: date } = operation;
  const papiers =
    ds?.statut === 'ATT_PJ'
      ? {
          titre: { key: 'ui.etat.papiers' },
          lignes: [{ key: `${TIMELINE}pieces_attendues` }],
          atteinte: false,
          enAttente: true,
        }
      : {
          titre: { key: `${TIMELINE}reception_pieces` },
          lignes: date ? [{ key: `${TIMELINE}date`, date }] : [],
          atteinte: !!date || isAcceptee(operation),
        };
  return [
    papiers,
    {
      titre: { key: 'ui.etat.acceptee' },
      lignes: reference ? [{ key: `${TIMELINE}reference`, reference }] : [],
      atteinte: isAcceptee(operation),
    },
  ];
}

/** Why the money is not simply paid to the saver's account: the first reason counts. */
function getRetenue(statut: ReturnType<typeof getStatutRachat>, contexte: ContexteRachat): LigneEtape | undefined {
  if (!statut.isAttendu) return undefined;
  const raisons: [boolean | undefined, string][] = [
    [contexte.isAlertOfac, 'attente_ofac'],
    [statut.hasDette, 'attente_creance'],
    [statut.isParEmployeur, 'label_ent_pay_detail'],
    [statut.isEnPartieParEmployeur, 'label_ent_pay_partiel_detail'],
    [statut.isCCB, 'ccb'],
    [contexte.warningIban, 'iban_absent'],
    [contexte.warningIbanInter, 'iban_international'],
  ];
  const raison = raisons.find(([isVraie]) => isVraie);
  return raison && { key: TIMELINE + raison[1] };
}

/** The next stage of a withdrawal, in one line: why it waits, or the day on which it is paid. */
export function getSuiteRachat(operation: Operation, contexte: ContexteRachat = {}): LigneEtape | undefined {
  const statut = getStatutRachat(operation, contexte);
  const { emis, jour, jourCCB, isParEmployeur, isCCB } = statut;
  if (jour && !emis && (isParEmployeur || isCCB)) {
    return { key: `${TIMELINE}date_${isParEmployeur ? 'ent_pay' : 'ccb'}_previsionnel`, date: jour };
  }
  if (jour && jourCCB) return { key: `${TIMELINE}date_partie`, date: getArrivee(jour), fin: jourCCB };
  const retenue = getRetenue(statut, contexte);
  if (retenue || !jour) return retenue;
  return emis
    ? { key: `${TIMELINE}date_emission`, date: jour }
    : { key: `${TIMELINE}date_previsionnel`, date: getArrivee(jour) };
}
