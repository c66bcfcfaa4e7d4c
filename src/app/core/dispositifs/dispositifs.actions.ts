import { type FondActif, type PositionFonds } from './dispositifs.model';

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

export class SetActiveFond {
  static readonly type = '[Dispositifs] Set Active Fond';
  constructor(
    readonly fond: PositionFonds,
    readonly context: Pick<FondActif, 'codeDispositifMetier' | 'theme' | 'displayPMV' | 'showDetailParCompart'>,
  ) {}
}

export class ClearActiveFond {
  static readonly type = '[Dispositifs] Clear Active Fond';
}

/** Loads the saver's robo-advice projects where none are held, or anew when `clearCache` is true. */
export class GetProjetsDivepRequest {
  static readonly type = '[Divep] Get Projets Divep Request';
  constructor(readonly clearCache = false) {}
}
