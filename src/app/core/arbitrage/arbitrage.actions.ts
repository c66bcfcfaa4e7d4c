import { type ReponsesArbitrage, type SyntheseArbitrage } from './arbitrage.model';

/** Loads the plans from which money can go, anew: they change with every switch. */
export class GetDispositifsEligiblesRequest {
  static readonly type = '[Arbitrage] Get Dispositifs Eligibles Request';
}

/** Loads what can be moved of some plans. */
export class GetAvoirsEligiblesRequest {
  static readonly type = '[Arbitrage] Get Avoirs Eligibles Request';
  constructor(readonly idsDispositifs: string[]) {}
}

/** Keeps the answer to a step, and drops those that were given after it. */
export class RepondreArbitrage {
  static readonly type = '[Arbitrage] Repondre';
  constructor(readonly reponse: ReponsesArbitrage) {}
}

/** The saver has accepted the notice of a fund. */
export class AvertirFondsArbitrage {
  static readonly type = '[Arbitrage] Avertir Fonds';
  constructor(readonly idFonds: string) {}
}

/** The back end has recorded the switch: its answers have served. */
export class ArbitrageAccepte {
  static readonly type = '[Arbitrage] Accepte';
  constructor(readonly synthese: SyntheseArbitrage) {}
}

export class ClearArbitrage {
  static readonly type = '[Arbitrage] Clear';
}

/** An order leaves, or is known to have been refused. */
export class EnvoyerArbitrage {
  static readonly type = '[Arbitrage] Envoyer';
  constructor(readonly isEnvoye: boolean) {}
}
