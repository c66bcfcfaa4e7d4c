import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext, Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { firstValueFrom, tap } from 'rxjs';
import { AuthState } from '../security';
import { AlerteUtilService } from './alerte-util.service';
import { type Alerte } from './alerte.model';
import { AlerteService } from './alerte.service';

/** Milliseconds that the first page waits for the alerts. */
const PATIENCE = 3_000;

/**
 * Loads the alerts that the saver has to acknowledge, once for a session. Only the first page waits, and not for long:
 * alerts that come late, or at a second try, hold for the pages that follow.
 */
export class AlerteAcquittableRequest {
  static readonly type = '[Alerte] Acquittable Request';
}

/** The alerts have come, perhaps long after the request has ended. */
class AcquittablesRecues {
  static readonly type = '[Alerte] Acquittables Recues';
  constructor(readonly alertes: Alerte[]) {}
}

/** The alerts of the first step are read: the next step follows. */
export class EtapeAcquittee {
  static readonly type = '[Alerte] Etape Acquittee';
}

/** Asks whether customer service has written something that the saver has not read. */
export class ReponsesNonLuesRequest {
  static readonly type = '[Alerte] Reponses Non Lues Request';
}

interface AlerteStateModel {
  hasReponsesNonLues?: boolean;
  /** Step by step. Absent until it was asked for. */
  stepsAcquittements?: Alerte[][];
}

type Ctx = StateContext<AlerteStateModel>;

/** Alerts that the saver has to acknowledge before going on. */
@State<AlerteStateModel>({ name: 'AlerteState', defaults: {} })
@Injectable()
export class AlerteState {
  private readonly alerteService = inject(AlerteService);
  private readonly alerteUtilService = inject(AlerteUtilService);
  private readonly store = inject(Store);
  private reponse?: Promise<void>;
  private hasAttendu = false;

  @Selector() static stepsAcquittement({ stepsAcquittements }: AlerteStateModel) {
    return stepsAcquittements;
  }

  @Selector() static hasReponsesNonLues({ hasReponsesNonLues }: AlerteStateModel) {
    return !!hasReponsesNonLues;
  }

  @Action(ReponsesNonLuesRequest)
  requestNonLues(ctx: Ctx) {
    return this.alerteService
      .getAlertesDeCode('SMB-MESSAGES-NONLUS')
      .pipe(tap(({ length }) => ctx.patchState({ hasReponsesNonLues: length > 0 })));
  }

  /** An advisor reads nothing in the saver's place. */
  @Action(AlerteAcquittableRequest)
  async requestAcquittables(ctx: Ctx) {
    if (ctx.getState().stepsAcquittements) return;
    if (this.store.selectSnapshot(AuthState.isAgentCloneur)) return void ctx.patchState({ stepsAcquittements: [] });
    this.reponse ??= this.load()
      .catch(() => undefined)
      .finally(() => (this.reponse = undefined));
    if (this.hasAttendu) return;
    this.hasAttendu = true;
    await Promise.race([this.reponse, new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
  }

  private async load() {
    const langue = this.store.selectSnapshot(LexivoState.languageCode);
    const alertes = await firstValueFrom(this.alerteService.getAlerteAcquittable(langue));
    this.store.dispatch(new AcquittablesRecues(await this.alerteUtilService.transformAlertes(alertes)));
  }

  /** Ordinary alerts are read together, each communication on its own. */
  @Action(AcquittablesRecues)
  keepAcquittables(ctx: Ctx, { alertes }: AcquittablesRecues) {
    const isCommunication = ({ contexte }: Alerte) => contexte === 'COMMUNICATION';
    const ordinary = alertes.filter((alerte) => !isCommunication(alerte));
    const communications = alertes.filter(isCommunication).map((alerte) => [alerte]);
    ctx.patchState({ stepsAcquittements: [...(ordinary.length ? [ordinary] : []), ...communications] });
  }

  @Action(EtapeAcquittee)
  endStep(ctx: Ctx) {
    ctx.patchState({ stepsAcquittements: ctx.getState().stepsAcquittements?.slice(1) });
  }
}
