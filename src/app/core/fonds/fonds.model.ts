export interface Fond {
  id: string;
  /** "quotidien", or less often. */
  periodiciteVl?: string;
  /** The last price of a part, and its day. */
  vl?: number;
  dtVl?: string;
}

export interface FondVl {
  fondsDto: Fond;
  dateProchaineVL?: string;
  /** When an order placed now, or on the announcement date, is settled. */
  dateDenouement?: string;
}
