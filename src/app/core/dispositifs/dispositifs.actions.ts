/** Loads the saver's plans where none are held, or anew when `reload` is true. */
export class NewDispositifRequest {
  static readonly type = '[Dispositifs] get new dispositif';
  constructor(readonly reload = false) {}
}

/** Loads a card's balance over a number of months, once. */
export class DispositifHistPosRequest {
  static readonly type = '[Dispositifs] Get historique par position';
  constructor(
    readonly codeDispositif: string,
    readonly allDispositifIds: string[],
    readonly duree = 12,
  ) {}
}

/** Loads the saver's robo-advice projects where none are held, or anew when `clearCache` is true. */
export class GetProjetsDivepRequest {
  static readonly type = '[Divep] Get Projets Divep Request';
  constructor(readonly clearCache = false) {}
}
