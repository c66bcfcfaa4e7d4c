import { isDeduite, type Plan } from '@app/core/dispositifs';
import { getTypePlan, type Nature } from '@app/core/dispositifs/types';

type Verse = Nature & Pick<Plan, 'flagDeployePacte' | 'naturePoche' | 'isContrat'>;

/** The notice that tells how the PACTE law treats payments into a plan. */
export function getNoticePacte({ isContrat, ...plan }: Verse, deductible = true) {
  if (!plan.flagDeployePacte) {
    if (isContrat) return 'contrat_a_venir';
    return getTypePlan(plan.typeDispositif).isPerco ? 'perco_a_venir' : undefined;
  }
  return deductible && (isContrat || isDeduite(plan)) ? 'conforme_deductible' : 'conforme';
}
