import { getArrondis, getSomme, getSommeConnue, getSommeEntiere } from '@app/core/utils/money';
import { type Plan, type PositionFonds } from '@app/core/dispositifs/dispositifs.model';
import { isPrete } from '@app/core/fonds/fonds.model';

/** The funds of some plans, one entry for each, with its share of the whole: the largest first. */
export function getFondsActifs(dispositifs: readonly Pick<Plan, 'positionsSalarieFondsDto'>[]): PositionFonds[] {
  const held = dispositifs
    .flatMap((plan) => plan.positionsSalarieFondsDto)
    .filter(({ mtBrut, nbParts }) => mtBrut ?? nbParts);
  const total = getSommeEntiere(held.map(({ mtBrut }) => mtBrut));
  const byFond = new Map<string, PositionFonds>();
  for (const position of held) {
    const other = byFond.get(position.idFonds);
    byFond.set(position.idFonds, other ? mergeFonds(other, position) : position);
  }
  return [...byFond.values()]
    .map((fond) => ({
      ...fond,
      pourcentageSupport: total && getArrondis((fond.mtBrut * 100) / total, 2),
      // Money lent to an employer has no such gain.
      mtPMV: isPrete(fond) ? undefined : fond.mtPMV,
    }))
    .sort((a, b) => (b.mtBrut ?? 0) - (a.mtBrut ?? 0) || (a.SRRI ?? 0) - (b.SRRI ?? 0));
}

const mergeFonds = (a: PositionFonds, b: PositionFonds): PositionFonds => ({
  ...a,
  mtBrut: getSommeEntiere([a.mtBrut, b.mtBrut])!,
  mtBrutDispo: getSomme([a.mtBrutDispo, b.mtBrutDispo]),
  mtPMV: getSommeEntiere([a.mtPMV, b.mtPMV]),
  montantGaranti: getSommeConnue([a.montantGaranti, b.montantGaranti]),
  nbParts: getSomme([a.nbParts, b.nbParts], 6),
  positionSalarieFondsEchDto: [...a.positionSalarieFondsEchDto, ...b.positionSalarieFondsEchDto],
});

/** What they have gained or lost; absent when one does not tell it. */
export function getGain(fonds: readonly PositionFonds[]): number | undefined {
  const places = fonds.filter((fond) => !isPrete(fond));
  return places.length ? getSommeEntiere(places.map(({ mtPMV }) => mtPMV)) : undefined;
}

/** A performance by its code, such as "BIP_PERF_1Y_N". */
export const getPerformanceWithCode = ({ performanceDtoList = [] }: PositionFonds, code: string) =>
  performanceDtoList.find(({ codeDonnee }) => codeDonnee === code);
