import { completer, getArrondis, getArrondisInf, getRepartition, getReste, getSomme } from '@vek/common';

/*
 * The arithmetic of amounts and parts, exact on decimals. What comes out is rounded, so that two equal figures are `===`
 * and one cent apart is `<`.
 */

export { completer, getArrondis, getArrondisInf, getRepartition, getReste, getSomme };

type Valeur = number | null | undefined;

/** The sum of what is known; absent when nothing is. */
export const getSommeConnue = (valeurs: readonly Valeur[]) =>
  valeurs.some((valeur) => typeof valeur === 'number') ? getSomme(valeurs) : undefined;

/** The sum; absent when one of the values is. */
export const getSommeEntiere = (valeurs: readonly Valeur[]) =>
  valeurs.every((valeur) => typeof valeur === 'number') ? getSomme(valeurs) : undefined;

/** What parts are worth, at the price of each lot. Rounded once, as the sum of the parts is. */
export const valoriser = (lots: readonly { nombreDeParts?: number; derniereVl?: number }[]) =>
  getSomme(lots.map(({ nombreDeParts = 0, derniereVl = 0 }) => nombreDeParts * derniereVl));

/** How many decimals the parts of a fund have; the digits of a holding say nothing of it. */
export const getPrecisionParts = ({ precisionParts }: { precisionParts?: number }) => precisionParts || 4;

/** The price of a fund's smallest part, up to the next cent: less buys and sells nothing. */
export const getPrixMinimal = (vl = 0, fonds: { precisionParts?: number } = {}) =>
  Math.max(1, Math.ceil(getArrondis((vl * 100) / 10 ** getPrecisionParts(fonds), 6))) / 100;

/**
 * Shares an amount out over the funds of a piloted plan, by what each can give. `prix`: of their smallest parts. Dear ones
 * come first and sell whole parts: what these leave goes to the funds that are cut more finely.
 */
export function repartirVentes(montant: number, prix: readonly number[], limites: readonly number[]): number[] {
  const pris = new Map<number, number>();
  const restants = () => [...limites.keys()].filter((i) => !pris.has(i));
  // Whole parts can come to a cent more than was left for them.
  const reste = () => Math.max(0, getReste(Math.min(montant, getSomme(limites)), [...pris.values()]));
  const chers = restants().filter((i) => prix[i] > 0.01);
  for (const i of chers.sort((a, b) => prix[b] - prix[a])) {
    const autres = getSomme(restants().map((j) => (j === i ? 0 : limites[j])));
    const [part] = getRepartition(reste(), [limites[i], autres], { reste: 'chacun' });
    const entieres = Math.max(
      Math.floor(getSomme([part / prix[i]], 6)),
      Math.ceil(getSomme([getReste(reste(), [autres]) / prix[i]], 6)),
    );
    pris.set(i, autres ? Math.min(limites[i], getSomme([entieres * prix[i]])) : reste());
  }
  const fins = restants();
  const parts = getRepartition(
    reste(),
    fins.map((i) => limites[i]),
    { reste: 'chacun' },
  );
  return limites.map((_, i) => pris.get(i) ?? parts[fins.indexOf(i)]);
}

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
