/** How often something comes back, with the months between two times. */
export const MOIS = { Mensuelle: 1, Trimestrielle: 3, Semestrielle: 6, Annuelle: 12 };
export type Periodicite = keyof typeof MOIS;
/** The back end may know others. */
export const isPeriodicite = (code: string): code is Periodicite => code in MOIS;
export const PERIODICITES = Object.keys(MOIS) as Periodicite[];
