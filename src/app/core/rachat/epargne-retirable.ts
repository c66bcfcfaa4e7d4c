import { type Plan } from '../dispositifs/dispositifs.model';
import { getDisponibilites } from '../dispositifs/echeances';
import { getFamille } from '../dispositifs/types';
import { type Blocage } from '../flux/effet';
import { attendReponse, isComptabilisee } from '../operation/etat';
import { getGenre, isVente } from '../operation/genres';
import { type Achat, type Mouvement, type Vente } from '../operation/mouvement';
import { type Instruction, type Operation } from '../operation/operation.model';
import { getEchuDemande, getMontantEnCours } from '../operation/parts-demandees';
import { getCotes, getFraisSansTaxes, getMontantInstruction, getRetenues, isArgentNeuf } from '../operation/reglements';
import { addDaysToDate, addMonthsToDate, addWorkingDaysToDate, getAujourdhui, getJour, isJour } from '../utils/dates';
import { getReste, getSomme } from '../utils/money';
import { getBlocageVersement } from '../versement/plans';

/** Money of a plan that can be withdrawn from one day on. */
export interface Lot {
  idDispositif: string;
  montant: number;
  /** Empty: now. */
  jour: string;
  /** Until this day it changes funds, */
  fin?: string;
  /** or nobody knows until when. */
  isIncertain?: boolean;
  /** Its fund is closed to withdrawals: it waits until that opens. */
  isFerme?: boolean;
}

/** What new money will buy. */
export const getEnPlacement = (operation: Operation): Instruction[] =>
  isArgentNeuf(operation) && !attendReponse(operation) && !isComptabilisee(operation)
    ? getRetenues(operation).filter(({ dateVlReel }) => !dateVlReel)
    : [];

/** What an operation does to them. Nothing while a letter has no answer, nor once all has its price. */
export function getMouvement(operation: Operation, plans: readonly Plan[]): Mouvement | undefined {
  const isEcheance = getGenre(operation).lettre === 'echeance';
  // Nobody counts on a cheque that hasn't come: it has no planned day.
  const neufs = operation.datePrevComptaFCP ? getEnPlacement(operation) : [];
  if (!(isEcheance || neufs.length || isVente(operation))) return undefined;
  if (attendReponse(operation) || isComptabilisee(operation)) return undefined;
  const lignes = getRetenues(operation);
  const { datePrevComptaFCP: dernier } = operation;
  const toAchat = (ligne: Instruction): Achat => ({
    idDispositif: ligne.idDispositif,
    idFonds: ligne.idFonds,
    montant: getMontantInstruction(ligne, operation),
    // It is there once its price is known.
    fin: dernier && ligne.dateVlExecution ? getJour(addWorkingDaysToDate(ligne.dateVlExecution, 1)) : dernier,
    libre: ligne.type === 'REINV' ? getFinReblocage(ligne, plans) : undefined,
  });
  if (neufs.length) {
    // Only who has retired can withdraw it, and from a plan for that.
    return { ventes: [], achats: neufs.filter((ligne) => getFamille(ligne) === 'er').map(toAchat) };
  }
  const { achats: cibles } = getCotes(lignes);
  const ventes = isEcheance
    ? getVentesEchues(operation, plans)
    : lignes
        .filter((ligne) => !cibles.includes(ligne))
        .map((ligne) => ({
          idDispositif: ligne.idDispositif,
          idFonds: ligne.idFonds,
          echeance: ligne.dateEcheance,
          isLibere: !ligne.dateEcheance && operation.typeAvoirs === 'INDISPO',
          isVendu: !!ligne.dateVlReel,
          montant: ligne.dateVlReel
            ? getMontantInstruction(ligne, operation)
            : getMontantEnCours([{ instructions: [ligne] }], plans),
        }));
  const place = getSomme(cibles.map((ligne) => getMontantInstruction(ligne, operation)));
  const vendu = getReste(getSomme(ventes.map(({ montant }) => montant)), [getFraisSansTaxes(operation)]);
  return {
    ventes,
    achats: cibles
      .filter(({ dateVlReel }) => !dateVlReel)
      .map(toAchat)
      // Until it is sold, it is worth what its parts are.
      .map((achat) => ({ ...achat, montant: achat.montant * (isEcheance || !place ? 1 : vendu / place) })),
  };
}

function getFinReblocage({ idDispositif, dateVlExecution }: Instruction, plans: readonly Plan[]): string {
  const plan = plans.find((un) => un.idDispositif === idDispositif);
  const prix = dateVlExecution ? new Date(dateVlExecution) : getAujourdhui();
  return plan ? getJourLibre(getBlocageVersement(plan, plans, undefined, prix)) : JAMAIS;
}

/** Nothing can be withdrawn of what a plan holds in that fund. */
export const isFerme = ({ idDispositif, idFonds }: Pick<Achat, 'idDispositif' | 'idFonds'>, plans: readonly Plan[]) =>
  plans
    .filter((plan) => plan.idDispositif === idDispositif)
    .flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto)
    .filter((fonds) => fonds.idFonds === idFonds)
    .some(
      ({ positionSalarieFondsEchDto: echeances }) =>
        echeances.length > 0 &&
        echeances.every(({ nbParts, nbPartsBloqueRachat: fermees = 0 }) => nbParts > 0 && fermees >= nbParts),
    );

/** What the answer to its letter takes of money that has fallen due. */
function getVentesEchues(operation: Operation, plans: readonly Plan[]): Vente[] {
  const { idDispositif1: idDispositif = '', libelleFonds1 } = operation.operationCollective ?? {};
  const fonds = plans
    .find((plan) => plan.idDispositif === idDispositif)
    ?.positionsSalarieFondsDto.find(({ libelleFonds }) => libelleFonds === libelleFonds1);
  return [{ idDispositif, idFonds: fonds?.idFonds, montant: getEchuDemande(operation, plans, getAujourdhui()) }];
}

const lireJour = (echeance: string | undefined, today: string) =>
  echeance && getJour(echeance) > today ? getJour(echeance) : '';

/** All that can be withdrawn, from its day on, or once its fund opens, when these orders have taken theirs. */
export function getEpargneRetirable(plans: readonly Plan[], mouvements: readonly Mouvement[]): Lot[] {
  const today = getJour(getAujourdhui());
  const tenus = plans.flatMap((plan) =>
    getDisponibilites([{ listeDispositifsDto: [plan] }]).flatMap(({ quand, jour, fonds }) =>
      fonds.flatMap(({ idFonds, mtBrut, ferme = 0 }) =>
        [false, true].map((isFerme) => ({
          idDispositif: plan.idDispositif,
          idFonds,
          jour: quand === 'maintenant' ? '' : (jour ?? JAMAIS),
          montant: isFerme ? ferme : getReste(mtBrut, [ferme]),
          isFerme,
        })),
      ),
    ),
  );
  for (const vente of mouvements.flatMap(({ ventes }) => ventes)) {
    if (vente.isVendu) continue;
    const siens = tenus.filter(
      ({ idDispositif, idFonds, jour }) =>
        idDispositif === vente.idDispositif &&
        idFonds === vente.idFonds &&
        (vente.isLibere ? !!jour : jour === lireJour(vente.echeance, today)),
    );
    let { montant: aVendre } = vente;
    // What is closed to withdrawals can only change funds.
    for (const isFerme of [false, true]) {
      const lots = siens.filter((lot) => lot.isFerme === isFerme);
      const tenu = getSomme(lots.map(({ montant }) => montant));
      const part = tenu ? Math.max(0, getReste(tenu, [aVendre]) / tenu) : 0;
      for (const lot of lots) lot.montant *= part;
      aVendre = Math.max(0, getReste(aVendre, [tenu]));
    }
  }
  return [...tenus, ...mouvements.flatMap((mouvement) => getRetours(mouvement, plans, tenus, today))].filter(
    ({ jour, montant }) => jour !== JAMAIS && montant > 0,
  );
}

/** Sorts after every day: until retirement, or nobody knows until when. */
const JAMAIS = '~';

/** The day on which money is free that is locked from now on. */
export function getJourLibre(blocage?: Blocage): string {
  const fin = typeof blocage === 'number' ? getJour(addMonthsToDate(getAujourdhui(), 12 * blocage)) : blocage;
  return isJour(fin) ? fin : JAMAIS;
}

/**
 * Money that changes funds keeps the days on which it is available. A retirement plan that gets it from another one locks all, or
 * frees all, as it does with what it holds. An empty one frees it: only who has retired draws on such a plan.
 */
function getRetours(
  { ventes, achats }: Mouvement,
  plans: readonly Plan[],
  tenus: readonly Lot[],
  today: string,
): Lot[] {
  const total = getSomme(ventes.map(({ montant }) => montant));
  const sources = total ? ventes : [{ echeance: '', montant: 1 }];
  return achats.flatMap(({ idDispositif, idFonds, montant, fin, libre }) => {
    // New money comes on its day, as savings do that fall due.
    const arrivee = !ventes.length && fin ? getJour(addDaysToDate(fin, 1)) : undefined;
    const isSien = (un: { idDispositif: string }) => un.idDispositif === idDispositif;
    const plan = plans.find(isSien);
    const isAutre = !!plan && getFamille(plan) === 'er' && !ventes.some(isSien);
    const siens = tenus.filter(isSien);
    const isBloque = siens.length > 0 && siens.every(({ jour }) => jour);
    const commun = isAutre ? (isBloque ? JAMAIS : '') : undefined;
    return sources.map((vente) => ({
      idDispositif,
      montant: (montant * vente.montant) / (total || 1),
      jour: libre ?? (commun || (arrivee ?? lireJour(commun ?? vente.echeance, today))),
      fin: arrivee ? undefined : fin && getJour(fin),
      isIncertain: !fin,
      isFerme: isFerme({ idDispositif, idFonds }, plans),
    }));
  });
}
