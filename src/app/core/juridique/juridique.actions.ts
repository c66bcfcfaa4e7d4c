/** Loads the reasons of requests, once unless told. */
export class ReferentielRequest {
  static readonly type = '[Juridique] Referentiel Request';
  constructor(readonly reload = false) {}
}

/** Loads the cases of early release, once. */
export class ReferentielDeblocagesRequest {
  static readonly type = '[Juridique] Referentiel Deblocages Request';
}
