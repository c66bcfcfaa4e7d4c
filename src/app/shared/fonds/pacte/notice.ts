import { isDeduite, type Plan } from '@app/core/dispositifs';

type Verse = Pick<Plan, 'flagDeployePacte' | 'naturePoche' | 'typeDispositif' | 'isContrat'>;

/** The notice that tells how the PACTE law treats payments into a plan. */
export function getNoticePacte({ isContrat, ...plan }: Verse, deductible = true) {
  if (!plan.flagDeployePacte) {
    if (isContrat) return 'contrat_a_venir';
    return plan.typeDispositif === 'PERCO' ? 'perco_a_venir' : undefined;
  }
  return deductible && (isContrat || isDeduite(plan)) ? 'conforme_deductible' : 'conforme';
}
