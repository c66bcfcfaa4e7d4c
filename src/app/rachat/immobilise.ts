import { CENTS_PERDUS } from '@vek/common';
import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import {
  getEchuDemande,
  getInstructionsDisponibles,
  getInstructionsSortantes,
  getMontantEnCours,
} from '@app/core/operation/parts-demandees';
import { getGenre } from '@app/core/operation/genres';
import { getLimite, isLimitePassee, isParDefaut } from '@app/core/operation/lettres';
import { getCleGenre, getCleLibelle } from '@app/core/operation/libelle';
import { type Operation } from '@app/core/operation/operation.model';
import { getPartsInstruction } from '@app/core/operation/reglements';
import { getJour } from '@app/core/utils/dates';
import { getReste, getSomme, valoriser } from '@app/core/utils/money';
import { type DispositifRachat } from '@app/core/rachat/rachat.model';
import { type CarteRachat } from './avoirs';

/** Parts of a fund that can't be withdrawn until a day, or that a pending operation holds. */
export interface Immobilise {
  libelleFonds?: string;
  dtEcheance?: string;
  /** The texts that name that operation, the first that there is. */
  operation?: readonly [nom: string, genre: string];
  /** It is a letter that the saver has answered. */
  reponse?: { isModifiable: boolean; limite?: string };
  nbParts?: number;
  montant: number;
}

/** Why some of a plan can't be withdrawn. */
export interface GroupeImmobilise {
  nom: string;
  /** An event frees what is locked there: only a fund that is closed to withdrawals holds it back. */
  isLibere?: boolean;
  echeances: Immobilise[];
  enCours: Immobilise[];
}

type PlanTenu = Pick<Plan, 'idDispositif' | 'mtBrut' | 'mtBrutDispo' | 'positionsSalarieFondsDto'>;

const planOf = (plans: readonly PlanTenu[], id: string) => plans.find(({ idDispositif }) => idDispositif === id);

/** Less than one euro is a matter of rounding. */
const sansArrondi = (montant: number) => (montant < 1 ? 0 : montant);

/**
 * The holdings that can't be withdrawn: of available money, or of all that is held for a case of early release. Where
 * nothing can be had from a plan, it may be missing among the eligible ones.
 */
export const getMontantNonEligible = (
  plans: readonly Omit<PlanTenu, 'positionsSalarieFondsDto'>[],
  eligibles: readonly Pick<DispositifRachat, 'idDispositif' | 'mtBrutDispoTot' | 'mtBrutIndispoTot'>[],
  isDispo: boolean,
): number =>
  getSomme(
    plans.map(({ idDispositif, mtBrut, mtBrutDispo }) => {
      const eligible = eligibles.find((plan) => plan.idDispositif === idDispositif);
      const [tenu, possible] = isDispo
        ? [mtBrutDispo, [eligible?.mtBrutDispoTot]]
        : [mtBrut, [eligible?.mtBrutDispoTot, eligible?.mtBrutIndispoTot]];
      return sansArrondi(getReste(tenu, possible));
    }),
  );

/** Reasons that keep parts of a plan: days to come, earliest first, and pending operations. */
export function getImmobilise(
  { idDispositif, nomExact: nom }: Pick<Plan, 'idDispositif' | 'nomExact'>,
  plans: readonly PlanTenu[],
  operations: readonly Operation[],
  isDispo: boolean,
  aujourdhui: Date,
): GroupeImmobilise {
  const today = getJour(aujourdhui);
  const echeances = (planOf(plans, idDispositif)?.positionsSalarieFondsDto ?? []).flatMap(
    ({ libelleFonds, mtBrut, nbParts: toutes, positionSalarieFondsEchDto }) =>
      positionSalarieFondsEchDto
        .filter(({ nbPartsBloqueRachat = 0 }) => nbPartsBloqueRachat > 0)
        .map(({ dtEcheance, nbPartsBloqueRachat: nbParts = 0 }) => {
          const montant = valoriser([{ nombreDeParts: nbParts, derniereVl: mtBrut / toutes }]);
          return { libelleFonds, dtEcheance, nbParts, montant };
        }),
  );
  const jourOf = (date?: string) => (date ? getJour(date) : '');
  return {
    nom,
    echeances: echeances
      // Parts that are not available yet can't be withdrawn now.
      .filter(({ dtEcheance }) => !isDispo || jourOf(dtEcheance) <= today)
      .sort((a, b) => jourOf(a.dtEcheance).localeCompare(jourOf(b.dtEcheance))),
    enCours: operations.flatMap((mouvement): Immobilise[] => {
      const operation = [getCleLibelle(mouvement, 'listes'), getCleGenre(mouvement)] as const;
      if (getGenre(mouvement).lettre === 'echeance') {
        const { idDispositif1, libelleFonds1: libelleFonds } = mouvement.operationCollective ?? {};
        const montant = idDispositif1 === idDispositif ? getEchuDemande(mouvement, plans, aujourdhui) : 0;
        const reponse = isParDefaut(mouvement)
          ? undefined
          : { isModifiable: !isLimitePassee(mouvement), limite: getLimite(mouvement) };
        return montant > CENTS_PERDUS ? [{ libelleFonds, operation, reponse, montant }] : [];
      }
      return (isDispo ? getInstructionsDisponibles([mouvement], aujourdhui) : getInstructionsSortantes([mouvement]))
        .filter((instruction) => instruction.idDispositif === idDispositif)
        .map((instruction) => ({
          libelleFonds: instruction.nomFonds,
          operation,
          nbParts: getPartsInstruction(instruction),
          montant: getMontantEnCours([{ instructions: [instruction] }], plans),
        }));
    }),
  };
}

/** An event may free some pockets of a plan alone. These are the others: what no pending operation holds is blocked. */
export function getPochesFermees<P extends PlanTenu & Pick<Plan, 'codeDispositifMetier'>>(
  { code, plans: ouvertes }: Pick<CarteRachat, 'code' | 'plans'>,
  plans: readonly P[],
  operations: readonly Operation[],
): P[] {
  const retenues = getInstructionsSortantes(operations).map(({ idDispositif }) => idDispositif);
  return plans
    .filter(
      ({ idDispositif, codeDispositifMetier, mtBrut }) =>
        mtBrut && codeDispositifMetier === code && !ouvertes.some((plan) => plan.idDispositif === idDispositif),
    )
    .map((plan) => (retenues.includes(plan.idDispositif) ? plan : bloquer(plan)));
}

const bloquer = <P extends PlanTenu>(plan: P): P => ({
  ...plan,
  positionsSalarieFondsDto: plan.positionsSalarieFondsDto.map((fonds) => ({
    ...fonds,
    positionSalarieFondsEchDto: fonds.positionSalarieFondsEchDto.map((echeance) => ({
      ...echeance,
      nbPartsBloqueRachat: echeance.nbParts,
    })),
  })),
});

/** The reasons for all plans, also those of which pending operations have left nothing. */
export function getToutImmobilise(
  eligibles: readonly DispositifRachat[],
  plans: readonly (PlanTenu & Pick<Plan, 'nomExact'>)[],
  operations: readonly Operation[],
  isDispo: boolean,
  aujourdhui: Date,
): GroupeImmobilise[] {
  const connus = [...getInstructionsSortantes(operations), ...eligibles].map(
    ({ idDispositif, libelleDispositifMetier: nomExact }) => ({ idDispositif, nomExact }),
  );
  const noms = new Map([...connus, ...plans].map(({ idDispositif, nomExact }) => [idDispositif, nomExact]));
  return [...noms].map(([idDispositif, nomExact]) =>
    getImmobilise({ idDispositif, nomExact }, plans, operations, isDispo, aujourdhui),
  );
}
