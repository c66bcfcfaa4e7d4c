import { getSomme } from '../utils/money';
import { type Plan } from './dispositifs.model';
import { getTypePlan, type Nature } from './types';

type Tenue = Nature & Pick<Plan, 'naturePoche' | 'flagDeployePacte' | 'pacte'>;

/** How a plan, or a pocket of it, is paid out: as an annuity only, or at once too. Absent: nobody knows. */
export function getSortie({ typeDispositif, naturePoche = '', flagDeployePacte, pacte }: Tenue) {
  const isIn = (...natures: string[]) => natures.includes(naturePoche);
  const { groupe, isPerco } = getTypePlan(typeDispositif);
  if (groupe === 'RC') {
    if (isIn('CO') || (!flagDeployePacte && isIn('VVDF', ''))) return 'rente';
    return flagDeployePacte && isIn('VVDF', 'VVNDF') ? 'capital' : undefined;
  }
  if (!isPerco) return 'capital';
  if (pacte && isIn('CO')) return 'rente';
  return isIn('ES') || (pacte && isIn('VVDF', 'VVNDF')) ? 'capital' : undefined;
}

/** What of retirement contracts can also be paid at once, in place of an annuity. */
export const getEnUneFois = (plans: readonly (Tenue & Pick<Plan, 'isContrat' | 'mtBrut'>)[]) =>
  getSomme(plans.filter((plan) => plan.isContrat && getSortie(plan) === 'capital').map(({ mtBrut }) => mtBrut));
