import { isPrete, isQuotidien } from '../fonds/fonds.model';
import { attendPapiers, type Demande, hasPapiers, isPourOperation } from '../demandes/demandes.model';
import { filtrePieceRejete, isPieceRenvoyee } from '../juridique/juridique-utils';
import { addWorkingDaysToDate, getAujourdhui, getAVenir, getJour, getLatest } from '../utils/dates';
import { groupBy } from '../utils/lists';
import { getSomme, getSommeConnue, getSommeEntiere, valoriser } from '../utils/money';
import {
  type EtapeOperation,
  getEtapeDemande,
  getOrdreSeuil,
  isDispoNotaire,
  isSansPapiers,
  isSeuilAttendu,
  type LigneEtape,
  TIMELINE,
} from './chronologie';
import { getGenre } from './genres';
import { type Faits, getRaisons } from './raisons';
import { type ContexteRachat, type Operation, type Reglement } from './operation.model';
import { isAcceptee, isComptabilisee } from './etat';
import {
  getCreanciers,
  getMontantConnu,
  isCompteAttendu,
  isEcheanceAVendre,
  isParCheque,
  isPourDettes,
  isPourTiers,
  isRembourse,
  isRetrait,
  isSortant,
  isVersCarte,
} from './reglements';

/** Working days from the payment until the money is there. */
const JOURS_BANQUE = 2;
/** Working days after which a payment has left of which the record names none. */
const JOURS_PAIEMENT = 15;
/** Working days in which a new account is checked, at the latest, once its documents are there. */
const JOURS_VERIFICATION = 10;
/** Working days for which a booked withdrawal stays among those under way. */
const JOURS_AFFICHES = 10;
const isAVenir = (jour: Date | string) => !!getAVenir(jour);
const isVersEpargnant = (reglement: Reglement) => isSortant(reglement) && reglement.type !== 'CREANCE';
/** The day by which a payment has arrived. */
export const getArrivee = (paiement?: string) => paiement && getJour(addWorkingDaysToDate(paiement, JOURS_BANQUE));

/** The account of a payment that comes weeks later is checked by then. */
export const isVerifieAvant = (paiement?: string) =>
  !!paiement && getJour(paiement) > getJour(addWorkingDaysToDate(getAujourdhui(), JOURS_VERIFICATION));

/** Money lent to the employer comes apart from the rest, often from the employer itself. */
interface Paiement {
  reglements: Reglement[];
  isEmployeur: boolean;
  prevu?: string;
  /** The day on which it left, and its reference. */
  emis?: string;
  id?: string;
  montant?: number;
}

/** The payments of a withdrawal to the saver, the first one before: those to creditors only where they get all of it. */
function getPaiements(operation: Operation): Paiement[] {
  const { reglements = [], instructions = [], datePrevReglementFCP, datePrevReglementCCB } = operation;
  const sortants = reglements.filter(isPourDettes(operation) ? isSortant : isVersEpargnant);
  const [employeur, nous] = [true, false].map((isSien) =>
    sortants.filter(({ type }) => (type === 'ENTPAY') === isSien),
  );
  const isAPart = instructions.some(isPrete) && !instructions.every(isPrete) && !!datePrevReglementCCB;
  const toPaiement = (siens: Reglement[], isEmployeur: boolean, prevu?: string): Paiement => ({
    reglements: siens,
    isEmployeur,
    prevu,
    emis:
      siens.length && siens.every(({ dateEmission }) => dateEmission)
        ? getLatest(siens.map((un) => un.dateEmission))
        : undefined,
    id: siens.find(({ id }) => id)?.id,
    montant: getSommeConnue(siens.map(({ montant }) => montant)),
  });
  // Each goes back the way it came. Of a transfer it is told when it arrives: that comes last.
  if (isRembourse(operation) && nous.length) {
    const { VIROUT: vires, ...autres } = groupBy(nous, 'type');
    return [...Object.values(autres), ...(vires ? [vires] : [])].map((siens) =>
      toPaiement(siens, false, datePrevReglementFCP),
    );
  }
  // Where the record tells one payment, one comes.
  const hasSecond = employeur.length || (isAPart && !sortants.length);
  return [
    ...(nous.length || !employeur.length
      ? [toPaiement(nous, false, datePrevReglementFCP ?? datePrevReglementCCB)]
      : []),
    ...(hasSecond ? [toPaiement(employeur, true, datePrevReglementCCB ?? datePrevReglementFCP)] : []),
  ];
}

/** Parts may be worth less than a cent. */
const isSansValeur = ({ reglements = [], montantNet, montantNetEstime }: Operation) =>
  !reglements.length && (montantNet ?? montantNetEstime) === 0;

/** The day on which all of it should have left. */
function getJourDu(operation: Operation, paiements: Paiement[]): string | undefined {
  const { dateComptabilisation, dateDeLaDemande, dateNumerisation } = operation;
  const prevu = getLatest(paiements.map((paiement) => paiement.prevu)) ?? dateComptabilisation ?? dateDeLaDemande;
  // The account of a notary may come long after the sale.
  return getLatest([prevu, dateNumerisation]);
}

/** All of it has left: the record says so. One that names no payment was settled when that was due long ago. */
function isToutParti(operation: Operation, paiements: Paiement[], { ds }: ContexteRachat): boolean {
  if (operation.statut === 'OK' || paiements.every(({ emis }) => emis)) return true;
  if (!isComptabilisee(operation)) return false;
  if (isSansValeur(operation)) return true;
  if (ds || operation.reglements?.some(isSortant)) return false;
  const du = getJourDu(operation, paiements);
  return !du || !isAVenir(addWorkingDaysToDate(du, JOURS_PAIEMENT));
}

/** Its request tells that available money is being checked; before there is one, or where nobody could read it, its size. */
function isAVerifier(
  operation: Operation,
  { ds, isDemandeInconnue, fromSimulation, mtRetentionRachat = 0 }: ContexteRachat,
): boolean {
  if (operation.typeAvoirs !== 'DISPO') return false;
  const isGros = mtRetentionRachat > 0 && valoriser(operation.instructions ?? []) >= mtRetentionRachat;
  const isSansDemande = fromSimulation || isDemandeInconnue;
  return (!!ds && !isPourOperation(ds)) || (!!isSansDemande && isGros && !isComptabilisee(operation));
}

/** The papers of available money are for its check. A simulated withdrawal has none yet of its own. */
function isAProuver(operation: Operation, { ds, fromSimulation, isSansPapiers: isSans }: ContexteRachat): boolean {
  if (operation.typeAvoirs === 'DISPO') return false;
  return (!!ds && attendPapiers(ds)) || (fromSimulation ? !!isSans : isSansPapiers(operation));
}

function isSansNotaire(operation: Operation, contexte: ContexteRachat): boolean {
  const { ds, fromSimulation, isDemandeInconnue } = contexte;
  if (!isDispoNotaire(operation)) return false;
  if (fromSimulation) return !!contexte.isSansPapiers;
  if (isDemandeInconnue) return false;
  // A request that takes the account knows best whether it is there.
  return ds && isPourOperation(ds) ? !hasPapiers(ds) : !operation.dateNumerisation;
}

function getFaits(operation: Operation, paiements: Paiement[], contexte: ContexteRachat): Faits {
  const { reglements = [] } = operation;
  const isVendu = isComptabilisee(operation);
  const isAttendu = isCompteAttendu(operation);
  const isATemps = !contexte.isCompteSansPapiers && paiements.every(({ prevu }) => isVerifieAvant(prevu));
  const isCompteAVerifier = !!contexte.isCompteAVerifier && isAttendu && !isATemps;
  const du = getJourDu(operation, paiements);
  return {
    isAProuver: isAProuver(operation, contexte),
    isSansNotaire: isSansNotaire(operation, contexte),
    isVerifie: isAVerifier(operation, contexte),
    isSeuil: isSeuilAttendu(operation),
    hasDette: reglements.some(({ type, dateEmission }) => type === 'CREANCE' && !dateEmission),
    isEmployeur: paiements[0].isEmployeur,
    isSansCompte: !!contexte.warningIban && (isAttendu || (!isVendu && !reglements.length)),
    isCompteAVerifier,
    // A former account would have been paid to by now.
    isPremierCompte: isCompteAVerifier && (!!contexte.isPremierCompte || (isVendu && !!du && !isAVenir(du))),
    isEnRetard: (isVendu || isRembourse(operation)) && reglements.some(isSortant) && !!du && !isAVenir(getArrivee(du)!),
  };
}

/** The notary's account has come on the very day of the payment: it leaves later. */
const isApres = (operation: Operation, { isEmployeur, prevu }: Paiement) =>
  isDispoNotaire(operation) &&
  !isEmployeur &&
  !!prevu &&
  !!operation.dateNumerisation &&
  getJour(operation.dateNumerisation) >= getJour(prevu);

/** From an employer, by post, to a card, or to another country: nobody here knows how long that takes. */
function getTrajetInconnu(
  paiement: Paiement,
  { warningIbanInter }: ContexteRachat,
): 'ent_pay' | 'cheque' | 'carte' | 'etranger' | undefined {
  if (paiement.isEmployeur) return 'ent_pay';
  if (isParCheque(paiement)) return 'cheque';
  if (isVersCarte(paiement)) return 'carte';
  return warningIbanInter ? 'etranger' : undefined;
}

/** Where the payment of a withdrawal, or of what a letter pays out, stands. */
export function getStatutRachat(operation: Operation, contexte: ContexteRachat) {
  const { instructions = [] } = operation;
  const paiements = getPaiements(operation);
  const isEnvoye = isToutParti(operation, paiements, contexte);
  const faits = getFaits(operation, paiements, contexte);
  const raisons = isEnvoye ? [] : getRaisons(faits, contexte);
  /** The papers of an early release are there, and are still to be read. */
  const sansRaison = operation.typeAvoirs === 'INDISPO' && !isAcceptee(operation) ? 'papiers' : 'inconnue';
  const isToutPrete = instructions.length > 0 && instructions.every(isPrete);
  const dates = paiements.map((paiement) => {
    const siennes = raisons.filter(({ isPourNous }) => !isPourNous || !paiement.isEmployeur);
    const isSansJour = isEnvoye || isSansValeur(operation) || siennes.some((raison) => raison.isSansJour);
    /** The day on which it left, or will leave, where one can be told. */
    const jour = paiement.emis ?? (isSansJour || isApres(operation, paiement) ? undefined : getAVenir(paiement.prevu));
    return {
      ...paiement,
      jour,
      arrivee: getArrivee(jour),
      /** Why the last page of an order can't tell its day. */
      sansDate: jour ? undefined : (siennes.find((raison) => raison.arrivee)?.arrivee ?? sansRaison),
      isParti: isEnvoye || !!paiement.emis,
      /** It was lent to the employer, and comes on a day of its own. */
      isPrete: isToutPrete || paiement.isEmployeur,
      paye: getTrajetInconnu(paiement, contexte),
    };
  });
  /** The day on which all of it is there. */
  const arrivee = dates.every(({ jour }) => jour) ? getArrivee(getLatest(dates.map(({ jour }) => jour))) : undefined;
  return {
    paiements: dates,
    /** Why it waits, or is not paid as usual. */
    raisons,
    isVerifie: !isEnvoye && faits.isVerifie,
    /** A fund has no price each day. */
    isVariable: instructions.some(({ periodVLFonds }) => !isQuotidien(periodVLFonds)),
    /** The money has left, or did long ago. */
    isEnvoye,
    isArrive: isEnvoye && !(arrivee && isAVenir(arrivee)),
    arrivee,
  };
}

type StatutRachat = ReturnType<typeof getStatutRachat>;

/** While papers are due, or read, no day can be told, but how long it takes from then on. An employer pays in its own time. */
const getDelai = ({ sansDate, isPrete, paye }: StatutRachat['paiements'][number]): LigneEtape[] =>
  sansDate === 'papiers' && !isPrete ? [{ key: `${TIMELINE}apres_papiers${paye === 'cheque' ? '_cheque' : ''}` }] : [];

/** The timeline of a withdrawal: the request or the file, then its payment. */
export const getEtapesRachat = (operation: Operation, contexte: ContexteRachat): EtapeOperation[] => [
  ...getEtapesDossier(operation, contexte),
  ...getEtapesPaiement(operation, contexte),
];

/** Each payment, and the money where it goes, but for those of which nobody here knows how long that takes. */
export function getEtapesPaiement(operation: Operation, contexte: ContexteRachat): EtapeOperation[] {
  const statut = getStatutRachat(operation, contexte);
  const { paiements } = statut;
  const raison = getRaisonDite(statut);
  const retenue = getRetenue(statut, contexte);
  const seuil = getOrdreSeuil(operation);
  const estimee = (isFait: boolean, date?: string) =>
    date ? [{ key: `${TIMELINE}date${isFait ? '' : '_estimee'}`, date }] : [];
  return paiements.flatMap((prevu, i): EtapeOperation[] => {
    const { isEmployeur, paye, isParti, emis, jour, arrivee, id, montant } = prevu;
    const isCheque = paye === 'cheque';
    const par = isEmployeur ? '_employeur' : paye === 'cheque' || paye === 'carte' ? `_${paye}` : '';
    const attend = i === 0 && !isParti;
    const paiement: EtapeOperation = {
      titre: { key: TIMELINE + (attend && retenue ? 'paiement' : `reglement${par}`) },
      lignes: [
        ...(attend && retenue ? [retenue] : []),
        ...((paiements.length > 1 || isRembourse(operation)) && montant
          ? [{ key: `${TIMELINE}montant`, montant }]
          : []),
        ...estimee(isParti, jour),
        ...(isCheque ? getDelai(prevu) : []),
        ...(emis && id ? [{ key: `${TIMELINE}reference`, reference: id }] : []),
        ...(attend && !retenue && jour && statut.isVariable ? [{ key: `${TIMELINE}fonds_non_quotidien` }] : []),
      ],
      atteinte: isParti,
      enAttente: attend && !!(raison?.isSansJour ?? raison?.action),
      seuil: i === 0 && !!seuil,
      seuilPasse: !!seuil?.dateVlExecution,
    };
    if (paye || isPourDettes(operation)) return [paiement];
    const isArrive = isParti && !(arrivee && isAVenir(arrivee));
    const titre = { key: `${TIMELINE}reception${isPourTiers(operation) ? '_tiers' : ''}` };
    return [paiement, { titre, lignes: [...estimee(isArrive, arrivee), ...getDelai(prevu)], atteinte: isArrive }];
  });
}

/** The page of its papers says why one was sent back. */
export const hasRefus = (demande: Demande) =>
  attendPapiers(demande) &&
  demande.activites.some(({ piecesJustif = [] }) => piecesJustif.filter(filtrePieceRejete).some(isPieceRenvoyee));

function getEtapesDossier(
  connue: Operation,
  { ds, isDemandeInconnue, fromSimulation }: ContexteRachat,
): EtapeOperation[] {
  // Nothing has a reference before it is recorded.
  const operation = fromSimulation ? { ...connue, idOpeInd: '' } : connue;
  // One that is only simulated has no request yet.
  if (operation.typeAvoirs === 'DISPO' || (isDemandeInconnue && !fromSimulation)) return [getEtapeDemande(operation)];
  const { idOpeInd: reference, dateNumerisation: date } = operation;
  const papiers =
    !!ds && attendPapiers(ds)
      ? {
          titre: { key: 'ui.etat.papiers' },
          lignes: [{ key: TIMELINE + (hasRefus(ds) ? 'piece_refusee' : 'pieces_attendues') }],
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

const getRaisonDite = ({ raisons }: StatutRachat) => raisons.find(({ etape }) => etape);

/** Within an order nothing leads away from it. */
function getRetenue(statut: StatutRachat, { fromSimulation }: ContexteRachat): LigneEtape | undefined {
  const raison = getRaisonDite(statut);
  return raison && { key: `${TIMELINE}${raison.etape}`, action: fromSimulation ? undefined : raison.action };
}

/** The next stage of the payment, in one line: why it waits, or the day on which the money is there. */
export function getSuiteRachat(operation: Operation, contexte: ContexteRachat): LigneEtape | undefined {
  const statut = getStatutRachat(operation, contexte);
  const { paiements, isEnvoye, isArrive, arrivee } = statut;
  const [premier, second] = paiements;
  const { paye, isParti, jour, montant } = premier;
  // The line names the whole of a letter, which may place the rest, or keep it where it is.
  const isTout = isRetrait(operation) || !montant || montant === getSomme([getMontantConnu(operation).montant]);
  const partie = isTout ? '' : '_montant';
  const estime = partie && isEcheanceAVendre(operation) ? '_estime' : partie;
  const direParti = ({ paye, emis, arrivee: fin, montant: sien }: typeof premier): LigneEtape => {
    const isReste = !isTout || (paiements.length > 1 && !!sien);
    return { key: `${TIMELINE}date_${paye ?? 'emission'}${isReste ? '_montant' : ''}`, date: emis, fin, montant: sien };
  };
  if (isArrive) return undefined;
  if (isEnvoye) {
    if (isPourDettes(operation)) {
      const creanciers = getCreanciers(operation).map(({ nom }) => nom);
      return { key: `${TIMELINE}date_creance`, date: premier.emis, reference: creanciers.join(', ') };
    }
    // Most of it may have come weeks before.
    const enRoute = paiements.filter((paiement) => paiement.arrivee && isAVenir(paiement.arrivee));
    const [ligne, aussi] = enRoute.map(direParti);
    return aussi ? { ...ligne, aussi } : ligne;
  }
  if (jour && second?.jour && !paye) {
    // Before its funds have their prices an amount is an estimate.
    const montants = isComptabilisee(operation) && montant && second.montant ? '_montants' : '';
    const key = `${TIMELINE}date_partie_ent_pay${isParti ? '_partie' : ''}${montants}`;
    return { key, date: isParti ? jour : premier.arrivee, fin: second.jour, montant, reste: second.montant };
  }
  if (jour && paye === 'ent_pay') return { key: `${TIMELINE}date_ent_pay_previsionnel${partie}`, date: jour, montant };
  const retenue =
    jour && paye && paye !== 'ent_pay'
      ? isParti
        ? direParti(premier)
        : { key: `${TIMELINE}date_${paye}_previsionnel${estime}`, date: jour, montant }
      : getRetenue(statut, contexte);
  if (retenue && second?.jour && second.montant && second.paye) {
    const key = `${TIMELINE}date_${second.paye}${second.isParti ? '' : '_previsionnel'}_montant`;
    return { ...retenue, aussi: { key, date: second.jour, montant: second.montant } };
  }
  if (retenue) return retenue;
  return arrivee ? { key: `${TIMELINE}date_previsionnel${estime}`, date: arrivee, montant } : getDelai(premier).at(0);
}

/** What a letter has paid out, where its line names another amount: that is what the saver's account shows. */
export function getPartPayee(operation: Operation): LigneEtape | undefined {
  const [{ emis: date, montant }] = getPaiements(operation);
  const isAutre = !!getGenre(operation).lettre && montant !== getSomme([getMontantConnu(operation).montant]);
  return isAutre && date && montant ? { key: 'suivi#suite.paye', date, montant } : undefined;
}

const isArrive = ({ dateEmission }: Reglement) => !!dateEmission && !isAVenir(getArrivee(getLatest([dateEmission]))!);

/** The days on which cheques have left that are still in the post. */
export const getChequesPartis = (operations: readonly Operation[]) => [
  ...new Set(
    operations
      .flatMap(({ reglements = [] }) => reglements)
      .filter((reglement) => reglement.type === 'CHQOUT' && !isArrive(reglement))
      .flatMap(({ dateEmission }) => dateEmission ?? []),
  ),
];

/**
 * The money on its way to each account that an order names, or by cheque, under no account: it still goes there once the saver
 * has another one.
 */
export function getVersComptes(operations: readonly Operation[]) {
  const isVersCompte = ({ type, particularite, bban }: Reglement) =>
    type === 'CHQOUT' || (type === 'VIROUT' && particularite === 'INDIV' && !!bban);
  const attendus = operations
    .filter((operation) => !isPourTiers(operation))
    .flatMap((operation) =>
      (operation.reglements ?? [])
        .filter((reglement) => isVersCompte(reglement) && !isArrive(reglement))
        .map(({ iso = '', bban = '', montant }) => {
          return { iban: iso + bban, montant, isEstime: !isComptabilisee(operation) && !isRembourse(operation) };
        }),
    );
  return Object.entries(groupBy(attendus, 'iban')).map(([iban, siens]) => ({
    iban,
    montant: getSommeEntiere(siens.map(({ montant }) => montant)),
    isEstime: siens.some(({ isEstime }) => isEstime),
  }));
}

/** Withdrawals that have ended are answered too: the last ones stay for a while. */
export function isEnCours(operation: Operation, contexte: ContexteRachat): boolean {
  if (!isRetrait(operation)) return true;
  const { dateComptabilisation } = operation;
  const isRecent = !!dateComptabilisation && isAVenir(addWorkingDaysToDate(dateComptabilisation, JOURS_AFFICHES));
  return getGenre(operation).etapes === 'retrait' && (isRecent || !getStatutRachat(operation, contexte).isArrive);
}
