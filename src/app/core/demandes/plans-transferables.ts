import { createSelector } from '@ngxs/store';
import { type Plan } from '../dispositifs/dispositifs.model';
import { DispositifsState } from '../dispositifs/dispositifs.state';
import { getFamille } from '../dispositifs/types';
import { isParti, type SalarieDto, SalarieState } from '../entreprise/salaries.state';
import { IndividuState } from '../individu/individu.state';

export const isChez = (idEntreprise: string, plan: Pick<Plan, 'idEntreprise'>) =>
  String(plan.idEntreprise) === String(idEntreprise);

type PlanTenu = Pick<
  Plan,
  'mtBrut' | 'idEntreprise' | 'typeDispositif' | 'codeRegroupement' | 'isContrat' | 'flagDispositifSousAutorise'
>;

type Emplois = readonly Pick<SalarieDto, 'idEntreprise' | 'statut'>[] | undefined;

/** Savings kept with employers that the saver has left. While nobody knows which were left, all others may be. */
export function getPlansLaisses<P extends PlanTenu>(plans: readonly P[], emplois: Emplois, idEntreprise: string): P[] {
  const quittes = emplois?.filter(isParti).map((emploi) => String(emploi.idEntreprise));
  return plans.filter(
    (plan) =>
      !plan.isContrat &&
      plan.mtBrut > 0 &&
      !isChez(idEntreprise, plan) &&
      quittes?.includes(String(plan.idEntreprise)) !== false,
  );
}

/** Those of them for which the main employer has a plan of their family that takes money. */
export function getAnciens<P extends PlanTenu>(plans: readonly P[], emplois: Emplois, idEntreprise: string): P[] {
  const familles = plans
    .filter((plan) => !plan.isContrat && isChez(idEntreprise, plan) && plan.flagDispositifSousAutorise !== false)
    .map(getFamille);
  return getPlansLaisses(plans, emplois, idEntreprise).filter((plan) => familles.includes(getFamille(plan)));
}

/** The plans that a transfer can empty, be it asked for or not. */
export const plansTransferables = createSelector(
  [IndividuState.individu, DispositifsState.allDispositifs, SalarieState.salarieDto],
  (individu, plans = [], emplois) => getAnciens(plans, emplois, individu?.idEntreprise ?? ''),
);
