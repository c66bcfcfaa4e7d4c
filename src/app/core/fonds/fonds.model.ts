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

/** Of funds that are sold for others, by fund; of a piloted plan that buys, by plan. */
export interface JoursEchange extends Record<'ventes' | 'achats', ReadonlyMap<string, JourPrix>> {
  /** The day on which all sales are settled. */
  reglement?: string;
}

export interface FondVl {
  fondsDto: Fond;
  dateProchaineVL?: string;
  /** When an order placed now, or on the announcement date, is settled. */
  dateDenouement?: string;
}

/** Money lent to an employer, which some employers pay back themselves. Only some records have the nature of a fund. */
export const isPrete = ({
  nature,
  idFonds,
  ...fonds
}: {
  nature?: string;
  idFonds?: string;
  libelleFonds?: string;
  nomFonds?: string;
}) => nature === 'CCB' || [idFonds, fonds.libelleFonds, fonds.nomFonds].some((nom) => nom?.includes('CCB'));

/** A fund that says nothing has a price each day. */
export const isQuotidien = (periodicite?: string | null) => !periodicite || periodicite.toLowerCase() === 'quotidien';
