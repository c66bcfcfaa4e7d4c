import { getPerformanceWithCode } from '../fonds-actifs';
import { type PositionFonds } from '@app/core/dispositifs';

export type CleTri = 'total' | 'percent' | 'levelOfRisk' | 'perf1' | 'perf5' | 'perf5Cumul' | 'estimateValue';

/** Money on an account, or in euros with an insurer, has neither risk class nor performance. */
const isInvesti = ({ libelleFonds, nature }: PositionFonds) => libelleFonds !== 'SUPPORT EURO' && nature !== 'CCB';
const performance = (code: string) => (fond: PositionFonds) =>
  isInvesti(fond) ? getPerformanceWithCode(fond, code)?.valeur : undefined;

/** What each key sorts by. */
export const VALEURS: Record<CleTri, (fond: PositionFonds) => number | undefined> = {
  total: ({ mtBrut }) => mtBrut,
  percent: ({ pourcentageSupport }) => pourcentageSupport,
  levelOfRisk: (fond) => (isInvesti(fond) && Number(fond.SRRI)) || undefined,
  perf1: performance('BIP_PERF_1Y_N'),
  perf5: performance('PERF365_GLIS_5Y_N'),
  perf5Cumul: performance('PERF_GLIS_5Y_NA_N'),
  estimateValue: ({ mtPMV }) => mtPMV,
};

/** A sorted copy; a fund without the value comes last, whichever way. */
export function trier(fonds: readonly PositionFonds[], cle: CleTri, croissant: boolean): PositionFonds[] {
  const lines = fonds.map((fond) => ({ fond, valeur: VALEURS[cle](fond) }));
  const direction = croissant ? 1 : -1;
  return lines
    .sort(({ valeur: a }, { valeur: b }) => {
      if (a === undefined || b === undefined) return Number(a === undefined) - Number(b === undefined);
      return direction * (a - b);
    })
    .map(({ fond }) => fond);
}
