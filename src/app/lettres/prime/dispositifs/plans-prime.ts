import { type VersementPropose } from '@app/core/versement/abondement.model';
import { getFamille, getTypePlan } from '@app/core/dispositifs/types';
import { type Destination } from '../../destinations';
import { getArrondis, getReste, getSomme } from '@app/core/utils/money';

/** Whether the employer lets a bonus go to the blocked account or to retirement, never to both. */
export function isExclusif(lignes: Record<string, number>, plans: readonly Destination[]): boolean {
  const actifs = plans.filter(({ cle }) => lignes[cle] > 0);
  return (
    actifs.some(({ typeDispositif }) => getTypePlan(typeDispositif).isExclusif) &&
    actifs.some((plan) => getFamille(plan) === 'er')
  );
}

/** What a bonus can be proposed for: an employer may leave out retirement plans of before the law of 2019. */
export const getProposables = (plans: readonly Destination[], isSansAnciens?: boolean): Destination[] =>
  plans.filter(
    (plan) =>
      !getTypePlan(plan.typeDispositif).isHorsPrime &&
      (!isSansAnciens || getFamille(plan) !== 'er' || plan.flagDeployePacte),
  );

/** Plans that earn most come first, as far as there is money; the rest goes where all would have gone. */
export function repartirSelonAbondement(
  total: number,
  versements: readonly Pick<VersementPropose, 'codeDispositifMetier' | 'mtVersement'>[],
  plans: readonly Pick<Destination, 'cle'>[],
  defaut: Record<string, number>,
): Record<string, number> {
  const lignes: Record<string, number> = {};
  let reste = total;
  for (const { codeDispositifMetier: cle, mtVersement } of versements) {
    if (!plans.some((plan) => plan.cle === cle)) continue;
    const pris = Math.max(0, Math.min(getArrondis(mtVersement, 2), reste));
    lignes[cle] = getSomme([lignes[cle], pris]);
    reste = getReste(reste, [pris]);
  }
  const [autre] = Object.keys(defaut);
  if (autre && reste) lignes[autre] = getSomme([lignes[autre], reste]);
  return lignes;
}
