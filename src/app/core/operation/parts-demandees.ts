import { CENTS_PERDUS, getJourPrix } from '@vek/common';
import { type Plan, type PositionFonds } from '../dispositifs/dispositifs.model';
import { type Disponibilite, getDisponibilites, getQuand, isRetraite } from '../dispositifs/echeances';
import { getFamille } from '../dispositifs/types';
import { isQuotidien } from '../fonds/fonds.model';
import { addWorkingDaysToDate, getJour, getPrixAttendu } from '../utils/dates';
import { groupBy } from '../utils/lists';
import { calculPartsWithPrecision, getRepartition, getReste, getSomme, valoriser } from '../utils/money';
import { getDureeBlocage, isBloque, type Retraite } from '../versement/plans';
import { attendReponse, isComptabilisee } from './etat';
import { getGenre, isVente } from './genres';
import { getJourDepart, isPayeSansReponse } from './lettres';
import { type Mouvement } from './mouvement';
import { type EcheanceLegale, type Instruction, type Operation } from './operation.model';
import { getCotes, getFraisSansTaxes, getMontantInstruction, getPartsInstruction, getRetenues } from './reglements';

type PlanTenu = Pick<Plan, 'idDispositif' | 'positionsSalarieFondsDto'>;

type Ordres = readonly Pick<Operation, 'instructions' | 'typeAvoirs'>[];

/** What will leave the plans. Money that moves between funds is counted once, and no more once it is sold. */
export const getInstructionsSortantes = (operations: Ordres): Instruction[] =>
  operations
    .flatMap(({ instructions = [] }) => instructions)
    .filter(
      ({ indicateurArbitrage, statut, dateVlReel }) =>
        indicateurArbitrage !== 'Cible' && statut !== 'ANNULE' && !dateVlReel,
    );

/** Of these, what takes money that is available on a day: it may fall due on that very day. */
export const getInstructionsDisponibles = (operations: Ordres, aujourdhui: Date): Instruction[] =>
  operations.flatMap((operation) =>
    getInstructionsSortantes([operation]).filter((vente) =>
      vente.dateEcheance ? isEchue(vente, aujourdhui) : operation.typeAvoirs === 'DISPO',
    ),
  );

/** What it takes is available by then, whatever frees it besides. */
export const isEchue = ({ dateEcheance }: Instruction, aujourdhui: Date) =>
  !!dateEcheance && getJour(dateEcheance) <= getJour(aujourdhui);

/** The amount that pending operations hold, at the price of the holdings: as each of them tells it, rounded for each fund. */
export function getMontantEnCours(operations: Ordres, plans: readonly PlanTenu[]): number {
  const lots = operations.flatMap((operation, i) =>
    getInstructionsSortantes([operation]).map((vente) => {
      const { idDispositif, idFonds, derniereVl } = vente;
      const plan = plans.find((autre) => autre.idDispositif === idDispositif);
      const position = plan?.positionsSalarieFondsDto.find((fonds) => fonds.idFonds === idFonds);
      return {
        vente: [i, idDispositif, idFonds].join(),
        nombreDeParts: getPartsInstruction(vente),
        derniereVl: position?.vl ?? derniereVl,
      };
    }),
  );
  return getSomme(Object.values(groupBy(lots, 'vente')).map(valoriser));
}

/** What of the money of these plans that is available today such orders will take. Until they are carried out, it is still there. */
export function getDisponibleDemande(
  operations: readonly Operation[],
  plans: readonly PlanTenu[],
  today: Date,
): number {
  const isDemande = (id?: string) => plans.some(({ idDispositif }) => idDispositif === id);
  const attendues = operations.filter(({ statut }) => statut !== 'CPTA');
  const instructions = getInstructionsDisponibles(attendues.filter(isVente), today).filter(({ idDispositif }) =>
    isDemande(idDispositif),
  );
  const echues = attendues.filter((operation) => getGenre(operation).lettre === 'echeance');
  return getSomme([
    getMontantEnCours([{ instructions }], plans),
    ...echues.map((echue) => getEchuDemande(echue, plans, today)),
  ]);
}

/** What of the money of these plans that is free later early releases will take. */
export function getBloqueDemande(
  operations: readonly Operation[],
  plans: readonly PlanTenu[],
  { quand, jour }: Pick<Disponibilite, 'quand' | 'jour'>,
): number {
  const retraits = operations.filter((une) => une.statut !== 'CPTA' && getGenre(une).ordre === 'retrait');
  const instructions = getInstructionsSortantes(retraits).filter(({ idDispositif, dateEcheance }) => {
    const echeance = dateEcheance && getJour(dateEcheance);
    const isSienne = echeance && (quand === 'retraite' ? isRetraite(echeance) : echeance === jour);
    return isSienne && plans.some((plan) => plan.idDispositif === idDispositif);
  });
  return getMontantEnCours([{ instructions }], plans);
}

/** The orders with what they do to one fund. */
export const getOrdresDuFonds = (
  operations: readonly Operation[],
  { idFonds, libelleFonds }: Pick<PositionFonds, 'idFonds' | 'libelleFonds'>,
): Operation[] =>
  operations
    .filter(
      (operation) =>
        getGenre(operation).lettre !== 'echeance' || operation.operationCollective?.libelleFonds1 === libelleFonds,
    )
    .map((operation) => ({
      ...operation,
      instructions: operation.instructions?.filter((une) => une.idFonds === idFonds),
    }));

/** What its plan holds of money that has fallen due, with what else is available there. */
const getEchuTenu = ({ operationCollective: collective }: Operation, plans: readonly PlanTenu[]) =>
  getDisponibilites([
    { listeDispositifsDto: plans.filter(({ idDispositif }) => idDispositif === collective?.idDispositif1) },
  ])
    .find(({ quand }) => quand === 'maintenant')
    ?.fonds.find(({ libelleFonds }) => libelleFonds === collective?.libelleFonds1);

/** What the answer to its letter takes of money that has fallen due, at today's price: some of the parts that it is about. */
export function getEchuDemande(operation: Operation, plans: readonly PlanTenu[], today: Date): number {
  const { montantBrutReinvesti, montantBrutArbitre, montantBrutRegle } = operation;
  const { nbPartsSource = 0, montantSource = 0 } = operation.specifiqueEcheanceLegale ?? ({} as EcheanceLegale);
  const tenu = getEchuTenu(operation, plans);
  if (attendReponse(operation) || !montantSource || !tenu || isEchuVendu(operation, plans, today)) return 0;
  const demande = getSomme([montantBrutReinvesti, montantBrutArbitre, montantBrutRegle]);
  const parts = calculPartsWithPrecision(demande, nbPartsSource, montantSource, tenu);
  return Math.min(tenu.mtBrut, parts * (tenu.mtBrut / tenu.nbParts));
}

/** The funds of which letters will pay less than they offer: an order sells money that they pay out where nobody answers. */
export function getFondsRepris(
  ventes: Mouvement['ventes'],
  operations: readonly Operation[],
  plans: readonly PlanTenu[],
  today: Date,
): string[] {
  const repris = operations.flatMap((lettre) => {
    const { idDispositif1 } = lettre.operationCollective ?? {};
    const tenu = isPayeSansReponse(lettre) && getEchuTenu(lettre, plans);
    if (!tenu) return [];
    const vendus = ventes
      .filter(({ idDispositif, idFonds }) => idDispositif === idDispositif1 && idFonds === tenu.idFonds)
      .filter(({ echeance, isLibere }) => !isLibere && getQuand(echeance) === 'maintenant')
      .map(({ montant }) => montant);
    const siens = plans.filter(({ idDispositif }) => idDispositif === idDispositif1);
    const demande = getDisponibleDemande(getOrdresDuFonds(operations, tenu), siens, today);
    const offert = (lettre.specifiqueEcheanceLegale?.nbPartsSource ?? 0) * (tenu.mtBrut / tenu.nbParts);
    const isMoins = getReste(tenu.mtBrut, [demande, ...vendus]) + CENTS_PERDUS < offert;
    return vendus.length && isMoins ? tenu.libelleFonds : [];
  });
  return [...new Set(repris)];
}

/** Letters whose answer, or default, still buys what an order leaves: a fund, or all of a piloted plan. */
export const getLettresVers = (
  quitte: { idDispositif: string; idFonds?: string },
  operations: readonly Operation[],
): Operation[] =>
  operations.filter(
    (lettre) =>
      getGenre(lettre).lettre &&
      !attendReponse(lettre) &&
      getRetenues(lettre).some(
        ({ type, idDispositif, idFonds, dateVlReel }) =>
          !dateVlReel &&
          type !== 'RACH_TIT' &&
          idDispositif === quitte.idDispositif &&
          (!quitte.idFonds || idFonds === quitte.idFonds),
      ),
  );

/**
 * No record tells when savings that have fallen due are sold: at the first price after the open day that follows their
 * deadline, which is known a day later.
 */
function isEchuVendu(operation: Operation, plans: readonly PlanTenu[], today: Date): boolean {
  const { idDispositif1, libelleFonds1 } = operation.operationCollective ?? {};
  const depart = getJourDepart(operation);
  if (!depart) return false;
  const fonds = plans
    .filter(({ idDispositif }) => idDispositif === idDispositif1)
    .flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto)
    .find(({ libelleFonds }) => libelleFonds === libelleFonds1);
  const prix = getJourPrix(depart, isQuotidien(fonds?.periodiciteVlFonds));
  return getJour(addWorkingDaysToDate(prix, 1)) <= getJour(today);
}

/** Money that an order has sold, and not placed yet: no plan holds it. */
export interface EnRoute {
  operation: Operation;
  /** The plan that gets it. */
  idDispositif: string;
  idFonds?: string;
  montant: number;
  /** What of it was available, and will be again. */
  disponible: number;
  /** The planned day whose price counts there. */
  jour?: string;
}

/** All money that is in no plan. `plans`: all of the saver's, who is asked about where it matters what is `disponible`. */
export const getEnRoute = (
  operations: readonly Operation[],
  plans: readonly PlanTenu[],
  today: Date,
  epargnant?: Retraite,
): EnRoute[] =>
  operations
    .filter((operation) => {
      const { de, vers } = getGenre(operation);
      return de === 'epargne' && vers === 'epargne' && !isComptabilisee(operation);
    })
    .flatMap((operation) => {
      const lignes = getRetenues(operation);
      const { ventes, achats } = getCotes(lignes);
      const sommeOf = (siennes: readonly Instruction[]) =>
        getSomme(siennes.map((ligne) => getMontantInstruction(ligne, operation)));
      const isEcheance = getGenre(operation).lettre === 'echeance';
      const vendues = ventes.filter(({ dateVlReel }) => dateVlReel);
      const vendu = sommeOf(vendues);
      const aPlacer = !isEcheance
        ? getReste(vendu, [getFraisSansTaxes(operation)])
        : isEchuVendu(operation, plans, today)
          ? sommeOf(achats)
          : 0;
      const attendus = achats.filter(({ dateVlReel }) => !dateVlReel);
      const reste = getReste(aPlacer, [sommeOf(achats.filter(({ dateVlReel }) => dateVlReel))]);
      if (!(reste > 0) || !attendus.length) return [];
      const montants = getRepartition(
        reste,
        attendus.map((achat) => getMontantInstruction(achat, operation)),
      );
      const libre = isEcheance ? 1 : sommeOf(vendues.filter((vente) => isEchue(vente, today))) / vendu;
      return attendus.map((achat, i) => ({
        operation,
        idDispositif: achat.idDispositif,
        idFonds: achat.idFonds,
        montant: montants[i],
        disponible: getSomme([montants[i] * getPartLibre(achat, ventes, libre, epargnant)]),
        jour: getPrixAttendu(achat.dateVlExecution),
      }));
    })
    .filter(({ montant }) => montant > 0);

/**
 * Of the money that a plan gets, what is available there, as that share of it was before. It may be locked again, or until
 * retirement; once that has come, a plan for it frees all.
 */
export function getPartLibre(
  achat: Instruction,
  ventes: readonly Instruction[],
  libre: number,
  epargnant?: Retraite,
): number {
  if (achat.type === 'REINV') return 0;
  const isAutre = !ventes.some(({ idDispositif }) => idDispositif === achat.idDispositif);
  if (getFamille(achat) !== 'er' || !isAutre) return libre;
  return isBloque(getDureeBlocage(achat, epargnant)) ? 0 : 1;
}

/** Available money that a switch will sell, as far as it will be available again. */
export function getDisponibleEnVente(
  operation: Operation,
  plans: readonly PlanTenu[],
  today: Date,
  epargnant?: Retraite,
): number {
  const { ventes, achats } = getCotes(getRetenues(operation));
  const instructions = getCotes(getInstructionsDisponibles([operation], today)).ventes;
  const [rebloque, place] = [achats.filter((achat) => !getPartLibre(achat, ventes, 1, epargnant)), achats].map(
    (siens) => getSomme(siens.map((achat) => getMontantInstruction(achat, operation))),
  );
  return getSomme([getMontantEnCours([{ instructions }], plans) * (rebloque ? 1 - rebloque / place : 1)]);
}

export const getMontantEnRoute = (enRoute: readonly EnRoute[]) => getSomme(enRoute.map(({ montant }) => montant));

/** The money that is on its way to some plans. */
export const getVersPlans = (enRoute: readonly EnRoute[], plans: readonly Pick<Plan, 'idDispositif'>[]) =>
  enRoute.filter((un) => plans.some(({ idDispositif }) => idDispositif === un.idDispositif));
