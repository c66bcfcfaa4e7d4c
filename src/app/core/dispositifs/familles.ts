import { type CodeRegroupement, type Plan, type PositionFonds } from './dispositifs.model';
import { getAujourdhui, getJour } from '../utils/dates';

/** The families in the order of the home. */
const FAMILLES: string[] = ['ES', 'ER', 'RC', 'HES'] satisfies CodeRegroupement[];

/** A plan's place: that of its family, then in it as the account keeper wishes. */
export interface Rang {
  codeRegroupement?: string;
  ordreAffichage?: number;
}

const placer = ({ codeRegroupement = '', ordreAffichage }: Rang) => ({
  famille: FAMILLES.indexOf(codeRegroupement),
  ordre: ordreAffichage || Number.MAX_VALUE,
});

/** `sens`: -1 begins with the last family. */
export function comparerPlans(a: Rang, b: Rang, sens = 1): number {
  const [un, autre] = [placer(a), placer(b)];
  return sens * (un.famille - autre.famille) || un.ordre - autre.ordre;
}

/** A missing value comes last. */
const compare = (a: number | string | undefined, b: number | string | undefined) => {
  if (!a || !b) return Number(!a) - Number(!b);
  return typeof a === 'number' && typeof b === 'number' ? a - b : String(a).localeCompare(String(b), 'fr');
};

/** A plan's funds: by risk and name, unless the plan orders them itself. */
export const getFondsSort = ({ positionsSalarieFondsDto, ...plan }: Plan): PositionFonds[] =>
  trierFonds(positionsSalarieFondsDto, plan);
export function trierFonds<F extends Partial<PositionFonds>>(
  fonds: readonly F[],
  { flagForcageOrdreFond }: Partial<Pick<Plan, 'flagForcageOrdreFond'>> = {},
): F[] {
  const forced = flagForcageOrdreFond === 'Y';
  return [...fonds].sort(
    (a, b) =>
      (forced && compare(a.ordreAffichage, b.ordreAffichage)) ||
      compare(a.SRRI, b.SRRI) ||
      compare(a.libelleFonds, b.libelleFonds),
  );
}

/** The fund is being replaced by another, from the first to the last day of its window. */
export function isFondRecyclage({ modeTraitementII, dateDebutTrtII, dateFinTrtII }: Partial<PositionFonds>): boolean {
  if (modeTraitementII !== 'GEL_OST' || !dateDebutTrtII || !dateFinTrtII) return false;
  const today = getJour(getAujourdhui());
  return getJour(dateDebutTrtII) <= today && today <= getJour(dateFinTrtII);
}

/** Collective retirement plans, whatever way their label is written. */
export const isPercol = (libelle = '') => /percol|per col/i.test(libelle);
