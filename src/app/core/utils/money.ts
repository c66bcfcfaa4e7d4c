import { getArrondis, getArrondisInf } from '@vek/common';

/*
 * The arithmetic of amounts and parts, exact on decimals. What comes out is rounded, so that two equal figures are `===`
 * and one cent apart is `<`.
 */

export { getArrondis, getArrondisInf };

type Valeur = number | null | undefined;

/** The sum, to the cent unless told otherwise; an absent value counts nothing. */
export const getSomme = (valeurs: readonly Valeur[], decimals = 2) =>
  getArrondis(
    valeurs.reduce<number>((somme, valeur) => somme + (valeur ?? 0), 0),
    decimals,
  );

/** The sum of what is known; absent when nothing is. */
export const getSommeConnue = (valeurs: readonly Valeur[]) =>
  valeurs.some((valeur) => typeof valeur === 'number') ? getSomme(valeurs) : undefined;

/** The sum; absent when one of the values is. */
export const getSommeEntiere = (valeurs: readonly Valeur[]) =>
  valeurs.every((valeur) => typeof valeur === 'number') ? getSomme(valeurs) : undefined;

/** The rest of a total: 0 once it is all given out, negative when too much is. */
export const getReste = (total: number, valeurs: readonly Valeur[], decimals = 2) =>
  getArrondis(total - getSomme(valeurs, decimals), decimals);

/** Shares a total out by weight. The shares add up: the last line that has a weight takes the remainder. */
export function getRepartition(total: number, poids: readonly number[], decimals = 2): number[] {
  const somme = poids.reduce((a, b) => a + b, 0);
  const dernier = poids.reduce((trouve, poid, i) => (poid ? i : trouve), -1);
  let reste = getArrondis(total, decimals);
  return poids.map((poid, i) => {
    if (!poid) return 0;
    const part = i === dernier ? reste : Math.min(getArrondis((total * poid) / somme, decimals), reste);
    reste = getReste(reste, [part], decimals);
    return part;
  });
}

/** How many decimals the parts of a fund have; the digits of a holding say nothing of it. */
export const getPrecisionParts = ({ precisionParts }: { precisionParts?: number }) => precisionParts || 4;

/**
 * The parts that an amount stands for in a holding, never more than it has; all of them for all of it, also where a
 * holding has more decimals than its fund. An order rounds them to the nearest; a hint shown while the saver types cuts
 * them, with `getArrondisInf`.
 */
export function calculPartsWithPrecision(
  montant: number,
  nbParts: number,
  mtTotal: number,
  fonds: { precisionParts?: number },
  arrondir = getArrondis,
): number {
  if (!mtTotal) return 0;
  if (montant >= mtTotal) return nbParts;
  return Math.min(arrondir((montant * nbParts) / mtTotal, getPrecisionParts(fonds)), nbParts);
}
