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
