import { getPerformanceWithCode } from '../fonds-actifs';
import { isPrete } from '@app/core/fonds/fonds.model';
import { type PositionFonds } from '@app/core/dispositifs';

/** Keys that stand for a past performance, with its code. */
const PERFORMANCES = { perf1: 'BIP_PERF_1Y_N', perf5: 'PERF365_GLIS_5Y_N', perf5Cumul: 'PERF_GLIS_5Y_NA_N' };

export type CleTri =
  | 'libelle'
  | 'total'
  | 'percent'
  | 'part'
  | 'levelOfRisk'
  | keyof typeof PERFORMANCES
  | 'estimateValue'
  | 'horizonPlacement';

/** Money on an account, or in euros with an insurer, has neither risk class nor performance. */
const isInvesti = (fonds: PositionFonds) => fonds.libelleFonds !== 'SUPPORT EURO' && !isPrete(fonds);
export const getPerformance = (fond: PositionFonds, cle: CleTri) =>
  cle in PERFORMANCES && isInvesti(fond)
    ? getPerformanceWithCode(fond, PERFORMANCES[cle as keyof typeof PERFORMANCES])
    : undefined;

/** The value that each key sorts by. */
export const VALEURS: Record<CleTri, (fond: PositionFonds) => number | string | undefined> = {
  libelle: ({ libelleFonds }) => libelleFonds,
  total: ({ mtBrut }) => mtBrut,
  percent: ({ pourcentageSupport }) => pourcentageSupport,
  part: ({ nbParts }) => nbParts,
  levelOfRisk: (fond) => (isInvesti(fond) && Number(fond.SRRI)) || undefined,
  perf1: (fond) => getPerformance(fond, 'perf1')?.valeur,
  perf5: (fond) => getPerformance(fond, 'perf5')?.valeur,
  perf5Cumul: (fond) => getPerformance(fond, 'perf5Cumul')?.valeur,
  estimateValue: ({ mtPMV }) => mtPMV,
  horizonPlacement: ({ horizonPlacement }) => horizonPlacement || undefined,
};

/** A figure as it is shown, with the performance that it is. */
export const getValeur = (fond: PositionFonds, cle: CleTri) => ({
  cle,
  valeur: VALEURS[cle](fond),
  performance: getPerformance(fond, cle),
});
export type ValeurFonds = ReturnType<typeof getValeur>;

/** A sorted copy; a fund without the value comes last, whichever way. */
export function trier(fonds: readonly PositionFonds[], cle: CleTri, croissant: boolean): PositionFonds[] {
  const lines = fonds.map((fond) => ({ fond, valeur: VALEURS[cle](fond) }));
  const direction = croissant ? 1 : -1;
  return lines
    .sort(({ valeur: a }, { valeur: b }) => {
      if (a === undefined || b === undefined) return Number(a === undefined) - Number(b === undefined);
      if (typeof a === 'number' && typeof b === 'number') return direction * (a - b);
      // "3 ans" comes before "10 ans".
      return direction * String(a).localeCompare(String(b), undefined, { numeric: true });
    })
    .map(({ fond }) => fond);
}
