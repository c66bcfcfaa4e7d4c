import { isDeduite, isVolontaire } from '../dispositifs/poches';
import { isAchatLogement } from '../juridique/juridique-utils';
import { type DispositifRachat } from './rachat.model';

/** What of a withdrawal is taxed with the saver's income: all of it, what was gained on it, or nothing. */
export type Impot = 'tout' | 'gains' | 'aucun';

/**
 * `cas`: the event that releases locked money. Savings for retirement that are released after an accident of life are free
 * of this tax; the only other event is the purchase of the home.
 */
export function getImpot(plan: { naturePoche?: string }, cas?: string): Impot {
  if (!isVolontaire(plan) || (cas && !isAchatLogement(cas))) return 'aucun';
  return isDeduite(plan) ? 'tout' : 'gains';
}

/** Of all that can be taken of a pocket: what was available before the event is taxed all the same, unless it stays. */
export function getImpotPoche(
  plan: Pick<DispositifRachat, 'naturePoche' | 'fonds'>,
  cas?: string,
  sansDispo = false,
): Impot | 'partie' {
  const [dispo, debloque] = [getImpot(plan), getImpot(plan, cas)];
  if (sansDispo || !plan.fonds.some(({ mtBrutDispo }) => mtBrutDispo)) return debloque;
  const isMixte = plan.fonds.some(({ mtBrutIndispo }) => mtBrutIndispo);
  return isMixte && dispo === 'tout' && debloque === 'aucun' ? 'partie' : dispo;
}
