export interface Fond {
  id: string;
  /** "quotidien", or less often. */
  periodiciteVl?: string;
  /** The last price of a part, and its day. */
  vl?: number;
  dtVl?: string;
}

/** The day whose price counts. Where there is no price each day, the one on which the order is settled as well. */
export interface JourPrix {
  jour?: string;
  denouement?: string;
}

/** Of funds that are sold for others, by fund. */
export type JoursEchange = Record<'ventes' | 'achats', ReadonlyMap<string, JourPrix>>;

export interface FondVl {
  fondsDto: Fond;
  dateProchaineVL?: string;
  /** When an order placed now, or on the announcement date, is settled. */
  dateDenouement?: string;
}

/** A fund that says nothing has a price each day. */
export const isQuotidien = (periodicite?: string | null) => !periodicite || periodicite.toLowerCase() === 'quotidien';
