/** Enough digits for any amount or number of parts; those beyond are noise of the binary arithmetic. */
const DIGITS = 15;

/** Moves the decimal point as one would on paper: 1.005 becomes 100.5, not 100.49999999999999. */
function shift(value: number, places: number): number {
  const [digits, exponent = 0] = value.toPrecision(DIGITS).split('e');
  return Number(`${digits}e${+exponent + places}`);
}

// Adding 0 turns -0 into 0.
const toWhole = (value: number, decimals: number, round: (value: number) => number) =>
  shift(round(shift(value, decimals)), -decimals) + 0;

/** The nearest value with that many decimals; a half goes upwards. */
export const getArrondis = (value: number, decimals: number) => toWhole(value, decimals, Math.round);

/** The value cut down to that many decimals. */
export const getArrondisInf = (value: number, decimals: number) => toWhole(value, decimals, Math.floor);

type Valeur = number | null | undefined;

/** The sum, to the cent unless told otherwise; an absent value counts nothing. */
export const getSomme = (valeurs: readonly Valeur[], decimals = 2) =>
  getArrondis(
    valeurs.reduce<number>((somme, valeur) => somme + (valeur ?? 0), 0),
    decimals,
  );

/** The rest of a total: 0 once it is all given out, negative when too much is. */
export const getReste = (total: number, valeurs: readonly Valeur[], decimals = 2) =>
  getArrondis(total - getSomme(valeurs, decimals), decimals);

/** Makes parts add up to a total: the largest, and the first among equals, takes what is missing or too much. */
export function completer(total: number, parts: readonly number[], decimals = 2): number[] {
  const plusGrande = parts.indexOf(Math.max(...parts));
  const reste = getReste(total, parts, decimals);
  return parts.map((part, i) => (i === plusGrande ? getSomme([part, reste], decimals) : part));
}

/**
 * Shares a total out by weight, so that the shares add up. What rounding leaves goes to the last line that has a weight,
 * or to the largest. Where the weights are what each line holds, "chacun" spreads it, and no line gives more than it has.
 */
export function getRepartition(
  total: number,
  poids: readonly number[],
  { decimals = 2, reste = 'dernier' }: { decimals?: number; reste?: 'dernier' | 'plus_grande' | 'chacun' } = {},
): number[] {
  const somme = poids.reduce((a, b) => a + b, 0);
  if (!somme) return poids.map(() => 0);
  const partOf = (poid: number) => getArrondis((total * poid) / somme, decimals);
  if (reste === 'plus_grande') return completer(total, poids.map(partOf), decimals);
  if (reste === 'chacun') {
    // What all lines up to one take, rounded: so each gets its own share, cut or filled up.
    const jusque = poids.map((_, i) => partOf(getSomme(poids.slice(0, i + 1), 6)));
    return jusque.map((pris, i) => getReste(pris, [jusque[i - 1]], decimals));
  }
  const dernier = poids.reduce((trouve, poid, i) => (poid ? i : trouve), -1);
  let libre = getArrondis(total, decimals);
  return poids.map((poid, i) => {
    if (!poid) return 0;
    const part = i === dernier ? libre : Math.min(partOf(poid), libre);
    libre = getReste(libre, [part], decimals);
    return part;
  });
}
