/*
 * Keeps the variables that describe the saver and hands pages, visitors and upload events to
 * TagService. Actions come in from the store; those that need consent subscribe to isEnabled$ and
 * do their work at its first true, at once if it already is. The variables live in one site
 * record, which setSite merges into and setTag reads when a page is sent. GlobalReinit cancels
 * what still waits and clears the record but for the edition and the language.
 */
import { inject, Injectable } from '@angular/core';
import { Action, createPropertySelectors, Selector, State, type StateContext, Store } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { first, Subject, switchMap, takeUntil } from 'rxjs';
import {
  formatBytes,
  getCategorieProfilRisque,
  getIndividuCategory,
  getRoboAdvisor,
  getTypeAbondement,
} from './tagging';
import {
  PublishEventTag,
  SetRichnessCategory,
  SetTag,
  SetTagCloneurInfo,
  SetTagDispositifInfo,
  SetTagEntrepriseInfo,
  SetTagIndividuInfo,
  SetTagLangNameSite,
} from './tag.actions';
import { type SiteVariables, TAG_INITIAL_STATE, type TagStateModel } from './tag.model';
import { TagService } from './tag.service';

declare global {
  interface Window {
    /** The data layer that the tag manager reads. */
    tc_vars?: object;
  }
}

type Ctx = StateContext<TagStateModel>;

/**
 * What measuring knows of the saver. Nothing is kept or sent before the saver agrees: the work waits for that, up to the
 * end of the session. No dispatch waits with it, since the answer may never come.
 */
@State<TagStateModel>({ name: 'TagState', defaults: TAG_INITIAL_STATE })
@Injectable()
export class TagState {
  private readonly tagService = inject(TagService);
  private readonly store = inject(Store);
  /**
   * Emits at GlobalReinit. Each wait for consent ends with it, so work queued for one saver can't
   * run in the session of the next.
   */
  private readonly sessionEnded$ = new Subject<void>();

  private static readonly fields = createPropertySelectors<TagStateModel>(TagState);
  /**
   * Static fields are filled from top to bottom, so this one has to stay below fields, which it
   * reads.
   */
  static readonly tc_vars = TagState.fields.tc_vars;

  @Selector() static customVars({ tc_vars }: TagStateModel) {
    return tc_vars.customVars.site;
  }

  /** Sends a page with the edition and the language, once these are known. */
  @Action(SetTag)
  setTag(_ctx: Ctx, { payload }: SetTag) {
    // An earlier false doesn't drop the page, as first(Boolean) waits for a true. The variables
    // are selected only after that, so they are the current ones, and the second first sends the
    // page once rather than at every later change. takeUntil stands last to end both waits. The
    // subscription is not returned, or the dispatch would wait with it.
    this.tagService.isEnabled$
      .pipe(
        first(Boolean),
        switchMap(() => this.store.select(TagState.customVars)),
        first((site) => !!site['6'] && !!site['7']),
        takeUntil(this.sessionEnded$),
      )
      .subscribe((site) => {
        const { customVars, ...page } = payload;
        // The page's own variables come last and win: with '1' as '[ES]' in the state and '[ER]'
        // in the page, '[ER]' is sent. They are not written back, so the next page doesn't inherit
        // them.
        const tag = { customVars: { site: { ...site, ...customVars?.site } }, ...page };
        window.tc_vars = tag;
        this.tagService.pageSend(tag);
      });
  }

  @Action(SetRichnessCategory)
  setRichnessCategory(ctx: Ctx, { payload }: SetRichnessCategory) {
    this.onceEnabled(() => {
      // Savings of 3000 are over 2000 but not over 10,000, which makes class 3.
      const category = getIndividuCategory(payload);
      ctx.patchState({ category });
      this.tagService.identifiedVisitor(ctx.getState().indId ?? '', category);
    });
  }

  @Action(SetTagIndividuInfo)
  setIndividu(ctx: Ctx, { payload }: SetTagIndividuInfo) {
    this.onceEnabled(() => {
      ctx.patchState({ indId: payload.id });
      setSite(ctx, {
        '8': payload.codeEntreprise,
        '4': getCategorieProfilRisque(payload.individuProfilDto.codeQuestionnaire),
        '2': getRoboAdvisor(payload),
      });
    });
  }

  @Action(SetTagEntrepriseInfo)
  setEntreprise(ctx: Ctx, { payload }: SetTagEntrepriseInfo) {
    this.onceEnabled(() => setSite(ctx, { '3': getTypeAbondement(payload) }));
  }

  @Action(SetTagDispositifInfo)
  setDispositif(ctx: Ctx, { payload }: SetTagDispositifInfo) {
    this.onceEnabled(() => setSite(ctx, { '1': payload }));
  }

  @Action(SetTagLangNameSite)
  setLangNameSite(ctx: Ctx, { payload }: SetTagLangNameSite) {
    setSite(ctx, payload.customVars.site);
  }

  @Action(SetTagCloneurInfo)
  setCloneur(ctx: Ctx, { payload }: SetTagCloneurInfo) {
    setSite(ctx, { '9': payload });
  }

  /** The service drops the event while measuring is off. */
  @Action(PublishEventTag)
  publish(_ctx: Ctx, { payload }: PublishEventTag) {
    // Spreading an undefined value adds no key, so the placements are left out without a batch or
    // a file. A file of 1500 bytes gives '[1.5 kB]' as advertiserId.
    const { file, idLotUpload, typeUpload, statutAppel, etape } = payload;
    this.tagService.publish({
      campaignId: '[upload_fichier]',
      creation: etape,
      variant: statutAppel,
      format: idLotUpload ? typeUpload : '[sans_piece_jointe]',
      ...(idLotUpload && { generalPlacement: `[${idLotUpload}]` }),
      ...(file && { detailedPlacement: `[${file.name}]`, advertiserId: `[${formatBytes(file.size)}]` }),
    });
  }

  /** The edition and the language stay: they are nobody's. */
  @Action(GlobalReinit)
  globalReinit(ctx: Ctx) {
    // Comes first, so that nothing still waiting can write to the state that is reset below.
    this.sessionEnded$.next();
    this.tagService.forgetVisitor();
    const { '6': tcc, '7': lng } = ctx.getState().tc_vars.customVars.site;
    // setState replaces the whole state, so indId and category go too; patchState would leave them
    // for the next saver.
    ctx.setState({ tc_vars: { customVars: { site: { '6': tcc, '7': lng } } } });
  }

  /**
   * Runs the work once: immediately when measuring is on, else at the first true before the
   * session ends. The work reads the state only when it runs, so it merges into what is there by
   * then.
   */
  private onceEnabled(run: () => void) {
    this.tagService.isEnabled$.pipe(first(Boolean), takeUntil(this.sessionEnded$)).subscribe(run);
  }
}

/**
 * patchState replaces top-level keys only, so the site record is spread by hand. '9' added to '6'
 * and '7' leaves all three; a key that is already there is overwritten.
 */
function setSite(ctx: Ctx, variables: SiteVariables) {
  const { tc_vars } = ctx.getState();
  ctx.patchState({ tc_vars: { customVars: { site: { ...tc_vars.customVars.site, ...variables } } } });
}
