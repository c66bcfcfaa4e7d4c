import { type Plan } from './dispositifs.model';

/** The topic of the questions about a plan, or about one of its origins. */
export function getFaqType(
  { flagDeployePacte, codeRegroupement }: Pick<Plan, 'flagDeployePacte' | 'codeRegroupement'>,
  nature?: string,
): string {
  const pacte = flagDeployePacte ? 'PACTE_' : '';
  const famille = codeRegroupement === 'RC' ? 'RC' : 'VEK';
  return `ZARV_D_${pacte}${famille}${nature === 'ES' ? '_VEK' : nature === 'CO' ? '_COTIZ' : '_VV'}`;
}
