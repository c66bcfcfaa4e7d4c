import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext, Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { catchError, of, switchMap, tap } from 'rxjs';
import { AuthState } from '../security';
import { AlerteUtilService } from './alerte-util.service';
import { type Alerte } from './alerte.model';
import { AlerteService } from './alerte.service';

/** Loads what the saver has to acknowledge, once for a session. */
export class AlerteAcquittableRequest {
  static readonly type = '[Alerte] Acquittable Request';
}

/** The alerts of the first step are read: the next step follows. */
export class EtapeAcquittee {
  static readonly type = '[Alerte] Etape Acquittee';
}

interface AlerteStateModel {
  /** Step by step. Absent until it was asked for. */
  stepsAcquittements?: Alerte[][];
}

type Ctx = StateContext<AlerteStateModel>;

/** What the saver has to acknowledge before going on. */
@State<AlerteStateModel>({ name: 'AlerteState', defaults: {} })
@Injectable()
export class AlerteState {
  private readonly alerteService = inject(AlerteService);
  private readonly alerteUtilService = inject(AlerteUtilService);
  private readonly store = inject(Store);

  @Selector() static stepsAcquittement({ stepsAcquittements }: AlerteStateModel) {
    return stepsAcquittements;
  }

  /**
   * Ordinary alerts are read together, each communication on its own. What can't be loaded holds nobody back, and an
   * advisor reads nothing in the saver's place.
   */
  @Action(AlerteAcquittableRequest)
  requestAcquittables(ctx: Ctx) {
    if (ctx.getState().stepsAcquittements) return;
    if (this.store.selectSnapshot(AuthState.isAgentCloneur)) return void ctx.patchState({ stepsAcquittements: [] });
    return this.alerteService.getAlerteAcquittable(this.store.selectSnapshot(LexivoState.languageCode)).pipe(
      switchMap((alertes) => this.alerteUtilService.transformAlertes(alertes)),
      tap((alertes) => {
        const isCommunication = ({ contexte }: Alerte) => contexte === 'COMMUNICATION';
        const ordinary = alertes.filter((alerte) => !isCommunication(alerte));
        const communications = alertes.filter(isCommunication).map((alerte) => [alerte]);
        ctx.patchState({ stepsAcquittements: [...(ordinary.length ? [ordinary] : []), ...communications] });
      }),
      catchError(() => of(ctx.patchState({ stepsAcquittements: [] }))),
    );
  }

  @Action(EtapeAcquittee)
  endStep(ctx: Ctx) {
    ctx.patchState({ stepsAcquittements: ctx.getState().stepsAcquittements?.slice(1) });
  }
}
