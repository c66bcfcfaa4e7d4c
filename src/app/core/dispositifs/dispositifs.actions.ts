/** Loads the saver's plans where none are held, or anew when `reload` is true. */
export class NewDispositifRequest {
  static readonly type = '[Dispositifs] get new dispositif';
  constructor(readonly reload = false) {}
}

/** Loads the saver's robo-advice projects where none are held, or anew when `clearCache` is true. */
export class GetProjetsDivepRequest {
  static readonly type = '[Divep] Get Projets Divep Request';
  constructor(readonly clearCache = false) {}
}
