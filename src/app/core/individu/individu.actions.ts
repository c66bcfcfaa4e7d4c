import { type Individu } from './individu.model';

/** Loads the saver record where none is held, or anew when `reload` is true. */
export class IndividuRequest {
  static readonly type = '[Individu] Request';
  constructor(readonly reload = false) {}
}

/** Writes fields over the held record. */
export class IndividuSuccess {
  static readonly type = '[Individu] Success';
  constructor(readonly payload: Partial<Individu>) {}
}

/** Loads the saver's retirement contracts, once. */
export class IndividuContratsPerRequest {
  static readonly type = '[Individu] Contrats Per Request';
}

export class IndividuConsentementsRequest {
  static readonly type = '[Individu] Consentements Request';
}

/** The account to which money is paid is about to change: the first one, or one that takes the place of another. */
export class CompteChange {
  static readonly type = '[Individu] Compte Change';
  constructor(readonly isPremier?: boolean) {}
}
