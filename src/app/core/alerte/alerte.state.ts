import { inject, Injectable } from '@angular/core';
import {
  Action,
  Actions,
  createSelector,
  ofActionDispatched,
  Selector,
  State,
  type StateContext,
  Store,
} from '@ngxs/store';
import { GlobalReinit, LexivoState } from '@vek/comp';
import { catchError, concat, first, forkJoin, mergeMap, of, switchMap, takeUntil, tap, toArray } from 'rxjs';
import { AppShowSnackBar } from '../app/app.actions';
import { ConfigState } from '../config';
import { NewDispositifRequest } from '../dispositifs';
import { AuthState } from '../security';
import { AlerteUtilService } from './alerte-util.service';
import {
  AcquitteAlerteRequest,
  AcquitteAlertesRequest,
  AlerteAcquittableRequest,
  AlertePopinVue,
  AlerteRequest,
  AvertissementsFondsRequest,
  DeleteAlertesFondRequest,
  GetAlertesFondRequest,
  LibererAlertes,
  PostAlertesFondRequest,
  RetenirAlertes,
} from './alerte.actions';
import { type Alerte, ALERTE_INITIAL_STATE, type AlerteStateModel, Categorie, CodeAlerte } from './alerte.model';
import { AlerteService } from './alerte.service';

type Ctx = StateContext<AlerteStateModel>;

/** News comes without an id: its words are its own. */
const withId = (alerte: Alerte): Alerte => ({
  ...alerte,
  id: alerte.id ?? [alerte.codeMaquetteAlerte, alerte.title, alerte.body].join('-'),
});

@State<AlerteStateModel>({ name: 'AlerteState', defaults: ALERTE_INITIAL_STATE })
@Injectable()
export class AlerteState {
  private readonly alerteService = inject(AlerteService);
  private readonly alerteUtilService = inject(AlerteUtilService);
  private readonly store = inject(Store);
  private readonly sessionEnded$ = inject(Actions).pipe(ofActionDispatched(GlobalReinit));

  @Selector() static all({ alerte, popinsVues }: AlerteStateModel) {
    return alerte.filter(({ id = '' }) => !popinsVues.includes(id));
  }
  @Selector() static avertissements({ avertissements }: AlerteStateModel) {
    return avertissements;
  }
  @Selector() static stepsAcquittement({ stepsAcquittements }: AlerteStateModel) {
    return stepsAcquittements;
  }
  @Selector() static smbNonLu({ alerte }: AlerteStateModel) {
    return alerte.filter(({ code }) => code === CodeAlerte.SmbNonLus);
  }
  @Selector() static isRetenue({ evenements }: AlerteStateModel) {
    return evenements.length > 0;
  }
  static getAlerteByCategorie(wanted: string) {
    return createSelector([AlerteState.all], (alertes) => alertes.filter(({ categorie }) => categorie === wanted));
  }
  static getAlerteByCode(wanted: string) {
    return createSelector([AlerteState.all], (alertes) => alertes.filter(({ code }) => code === wanted));
  }
  /** Absent while they are not known. */
  static getAlertesFond(idFonds: string) {
    return createSelector([AlerteState], ({ alertesFond }: AlerteStateModel) =>
      alertesFond?.idFonds === idFonds ? alertesFond.alertes : undefined,
    );
  }

  @Action(AlerteRequest, { cancelUncompleted: true })
  request(ctx: Ctx, { categories, codes }: AlerteRequest) {
    ctx.patchState({ alerte: [] });
    return this.store.select(AlerteState.isRetenue).pipe(
      first((isRetenue) => !isRetenue),
      takeUntil(this.sessionEnded$),
      switchMap(() => this.alerteService.getAlerte(this.getLangue(), categories, codes)),
      tap((alertes) => ctx.patchState({ alerte: alertes.map(withId) })),
    );
  }

  @Action(RetenirAlertes)
  retenir(ctx: Ctx, { evenement }: RetenirAlertes) {
    ctx.patchState({ evenements: [...ctx.getState().evenements, evenement] });
  }

  @Action(LibererAlertes)
  liberer(ctx: Ctx, { evenement }: LibererAlertes) {
    const { evenements } = ctx.getState();
    const ended = evenements.indexOf(evenement);
    ctx.patchState({ evenements: evenements.filter((_, index) => index !== ended) });
  }

  @Action(AvertissementsFondsRequest)
  requestAvertissements(ctx: Ctx, { categorie }: AvertissementsFondsRequest) {
    return this.alerteService.getAlerte(this.getLangue(), [categorie], []).pipe(
      tap((alertes) => {
        const avertissements = { ...ctx.getState().avertissements, [categorie]: alertes.map(withId) };
        ctx.patchState({ avertissements });
      }),
    );
  }

  private getLangue() {
    const code = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    const langue = this.store.selectSnapshot(ConfigState.langues).find(({ codeIso2 }) => codeIso2 === code);
    return langue?.langId ?? 'FRA';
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
        const ordinary = alertes.filter((alerte) => !isCommunication(alerte)).map(withId);
        const communications = alertes.filter(isCommunication).map((alerte) => [withId(alerte)]);
        ctx.patchState({ stepsAcquittements: [...(ordinary.length ? [ordinary] : []), ...communications] });
      }),
      // Neither these nor their failure belong to the next session.
      takeUntil(this.sessionEnded$),
      catchError(() => of(ctx.patchState({ stepsAcquittements: [] }))),
    );
  }

  @Action(AcquitteAlerteRequest)
  acquitte(_ctx: Ctx, { id }: AcquitteAlerteRequest) {
    return this.alerteService.acquitteAlerte(id);
  }

  @Action(AcquitteAlertesRequest)
  endStep(ctx: Ctx) {
    ctx.patchState({ stepsAcquittements: ctx.getState().stepsAcquittements?.slice(1) });
  }

  /** What an advisor has seen stays new for the saver. */
  @Action(AlertePopinVue)
  popinVue(ctx: Ctx, { alerte: { id = '', categorie } }: AlertePopinVue) {
    ctx.patchState({ popinsVues: [...ctx.getState().popinsVues, id] });
    if (categorie !== Categorie.DASHBOARD_POPIN || this.store.selectSnapshot(AuthState.isAgentCloneur)) return;
    return this.alerteService.eteindreAlerte([id]);
  }

  @Action(GetAlertesFondRequest, { cancelUncompleted: true })
  getAlertesFond(ctx: Ctx, { idFonds }: GetAlertesFondRequest) {
    ctx.patchState({ alertesFond: undefined });
    return this.alerteService
      .getAlertesFonds(idFonds)
      .pipe(tap((alertes) => ctx.patchState({ alertesFond: { idFonds, alertes } })));
  }

  @Action(PostAlertesFondRequest)
  postAlertesFond(ctx: Ctx, { payload }: PostAlertesFondRequest) {
    if (!payload.length) return;
    const [{ idFonds }] = payload;
    const held = this.store.selectSnapshot(AlerteState.getAlertesFond(idFonds)) ?? [];
    const writes = payload.map((alerte) => {
      const former = held.find(({ sens, type }) => sens === alerte.sens && type === alerte.type);
      return former?.id
        ? this.alerteService.putAlerteFonds(former.id, alerte)
        : this.alerteService.postAlerteFonds(alerte);
    });
    return concat(...writes).pipe(
      toArray(),
      tap(() => this.announce(ctx, 'changeffectue')),
      mergeMap(() => ctx.dispatch(new GetAlertesFondRequest(idFonds))),
    );
  }

  @Action(DeleteAlertesFondRequest)
  deleteAlertesFond(ctx: Ctx, { idFonds }: DeleteAlertesFondRequest) {
    const held = this.store.selectSnapshot(AlerteState.getAlertesFond(idFonds));
    if (!held) throw new Error('The alerts of this fund are not known');
    if (!held.length) return this.announce(ctx, 'noalertes');
    return forkJoin(held.map(({ id = '' }) => this.alerteService.deleteAlerteFond(idFonds, id))).pipe(
      tap(() => {
        ctx.patchState({ alertesFond: { idFonds, alertes: [] } });
        this.announce(ctx, 'changeffectue');
      }),
    );
  }

  /** The plans say which funds have alerts. */
  private announce(ctx: Ctx, message: 'changeffectue' | 'noalertes') {
    ctx.dispatch(new AppShowSnackBar({ message: `ui.page.error.${message}`, opts: { duration: 5000 } }));
    if (message === 'changeffectue') ctx.dispatch(new NewDispositifRequest(true)).subscribe({ error: () => undefined });
  }

  @Action(GlobalReinit)
  globalReinit(ctx: Ctx) {
    ctx.setState(ALERTE_INITIAL_STATE);
  }
}
