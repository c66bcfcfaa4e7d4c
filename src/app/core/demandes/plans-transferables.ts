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

/**
 * Plans of employers that the saver has left, where the main employer has one of their family that takes money. While nobody
 * knows which were left, all others may be.
 */
export function getAnciens<P extends PlanTenu>(
  plans: readonly P[],
  emplois: readonly Pick<SalarieDto, 'idEntreprise' | 'statut'>[] | undefined,
  idEntreprise: string,
): P[] {
  const epargne = plans.filter(({ isContrat }) => !isContrat);
  const familles = epargne
    .filter((plan) => isChez(idEntreprise, plan) && plan.flagDispositifSousAutorise !== false)
    .map(getFamille);
  const quittes = emplois?.filter(isParti).map((emploi) => String(emploi.idEntreprise));
  return epargne.filter(
    (plan) =>
      plan.mtBrut > 0 &&
      !isChez(idEntreprise, plan) &&
      quittes?.includes(String(plan.idEntreprise)) !== false &&
      familles.includes(getFamille(plan)),
  );
}

/** The plans that a transfer can empty, be it asked for or not. */
export const plansTransferables = createSelector(
  [IndividuState.individu, DispositifsState.allDispositifs, SalarieState.salarieDto],
  (individu, plans = [], emplois) => getAnciens(plans, emplois, individu?.idEntreprise ?? ''),
);
