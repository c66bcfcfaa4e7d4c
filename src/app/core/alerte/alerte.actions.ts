import { type Alerte, type AlerteFonds, type Categorie, type CodeAlerte } from './alerte.model';

export class AlerteRequest {
  static readonly type = '[Alerte] Request';
  constructor(
    readonly categories: Categorie[],
    readonly codes: CodeAlerte[] = [],
  ) {}
}

/** Loads what the account keeper has to say about funds before an order. It fails when that can't be known. */
export class AvertissementsFondsRequest {
  static readonly type = '[Alerte] Avertissements Fonds Request';
  constructor(readonly categorie: Categorie) {}
}

/** Until it has ended, alerts would tell of what is just being changed: none is asked for. */
export class RetenirAlertes {
  static readonly type = '[Alerte] Retenir';
  constructor(readonly evenement: string) {}
}
export class LibererAlertes {
  static readonly type = '[Alerte] Liberer';
  constructor(readonly evenement: string) {}
}

/** Loads what the saver has to acknowledge, once for a session. */
export class AlerteAcquittableRequest {
  static readonly type = '[Alerte] Acquittable Request';
}

/** Records that the saver has read an alert. */
export class AcquitteAlerteRequest {
  static readonly type = '[Alerte] Acquitte Alerte Request';
  constructor(readonly id: string) {}
}

/** The alerts of the first step are read: the next step follows. */
export class AcquitteAlertesRequest {
  static readonly type = '[Alerte] Acquitte Request';
}

/** A message stands in front of a page: it does not come back during this session, and the one of the home screen never. */
export class AlertePopinVue {
  static readonly type = '[Alerte] Popin Vue';
  constructor(readonly alerte: Alerte) {}
}

export class GetAlertesFondRequest {
  static readonly type = '[Alerte] Get Alertes Fond Request';
  constructor(readonly idFonds: string) {}
}

/** Creates the alerts of a fund, or changes those that it has. */
export class PostAlertesFondRequest {
  static readonly type = '[Alerte] Post Alertes Fond Request';
  constructor(readonly payload: AlerteFonds[]) {}
}

export class DeleteAlertesFondRequest {
  static readonly type = '[Alerte] Delete Alertes Fond Request';
  constructor(readonly idFonds: string) {}
}
