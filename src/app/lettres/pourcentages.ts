import { getArrondis, getReste, getSomme } from '@app/core/utils/money';

/** The least that a line can say. */
const MINIMUM = 0.01;

/**
 * Amounts as shares of their whole, in percent with two decimals. They make exactly 100, or `tout`, and what was given
 * something keeps something: what rounding leaves goes to the first line in `ordre` that can take it. A share that is
 * shared out in its turn keeps enough for its lines: `nombres`.
 */
export function getPourcentages(
  montants: readonly number[],
  ordre: readonly number[] = [...montants.keys()],
  { tout = 100, nombres = [] }: { tout?: number; nombres?: readonly number[] } = {},
) {
  const total = montants.reduce((somme, montant) => somme + montant, 0);
  const minimums = montants.map((_, i) => getArrondis(MINIMUM * (nombres[i] ?? 1), 2));
  const parts = montants.map((montant, i) =>
    montant ? Math.max(minimums[i], getArrondis((montant * tout) / total, 2)) : 0,
  );
  let ecart = getReste(tout, parts);
  for (const i of ordre.filter((place) => parts[place])) {
    const avant = parts[i];
    parts[i] = Math.max(minimums[i], getSomme([avant, ecart]));
    ecart = getSomme([ecart, avant, -parts[i]]);
  }
  return parts;
}

/** The places of the amounts, the largest first. */
export const parTaille = (montants: readonly number[]) =>
  [...montants.keys()].sort((a, b) => montants[b] - montants[a] || a - b);
