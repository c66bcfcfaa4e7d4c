export class GetFondRequest {
  static readonly type = '[Fond] Get Fond Request';
  constructor(readonly idFond: string) {}
}

/** Loads the next value dates of funds, for an order placed now or on the announcement date. */
export class GetFondVlRequest {
  static readonly type = '[Fond] Get Fond VL Request';
  constructor(
    readonly idsFond: string[],
    readonly dateAnnonce?: string,
  ) {}
}
