/*
 * Runs TagState in a real NGXS store, with a fake TagService whose consent starts as false.
 * Actions are dispatched first and consent is switched on afterwards, so the tests see what was
 * held back, what is then sent and what the end of a session throws away.
 */
import { TestBed } from '@angular/core/testing';
import { provideStates, provideStore, Store } from '@ngxs/store';
import { GlobalReinit } from '@vek/comp';
import { BehaviorSubject } from 'rxjs';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  SetRichnessCategory,
  SetTag,
  SetTagCloneurInfo,
  SetTagDispositifInfo,
  SetTagLangNameSite,
} from './tag.actions';
import { TagService } from './tag.service';
import { TagState } from './tag.state';

const page = { name: 'accueil', chapter1: 'dashboard', level2: 1 };

describe('TagState', () => {
  const tags = { pageSend: vi.fn(), identifiedVisitor: vi.fn(), forgetVisitor: vi.fn() };
  let enabled$: BehaviorSubject<boolean>;
  let store: Store;

  beforeEach(() => {
    vi.clearAllMocks();
    // Here false only means not yet: the state waits for the first true, so work dispatched now
    // still runs after a later consent.
    enabled$ = new BehaviorSubject(false);
    delete window.tc_vars;
    TestBed.configureTestingModule({
      providers: [
        provideStore([]),
        provideStates([TagState]),
        { provide: TagService, useValue: { ...tags, isEnabled$: enabled$ } },
      ],
    });
    store = TestBed.inject(Store);
    // Stored at once, even without consent. Without '6' and '7' no page would leave in any test.
    store.dispatch(new SetTagLangNameSite({ customVars: { site: { '6': 'KOR', '7': 'FR' } } }));
  });

  test('sends a page once the saver agrees, with the variables of that moment and its own', () => {
    // The page is dispatched before the '9' is set, yet it is sent with it, because the variables
    // are read at the moment of sending.
    store.dispatch([new SetTag({ ...page, customVars: { site: { '1': '[ER]' } } }), new SetTagCloneurInfo(true)]);
    expect(tags.pageSend).not.toHaveBeenCalled();
    expect(window.tc_vars).toBeUndefined();

    enabled$.next(true);
    const site = { '1': '[ER]', '6': 'KOR', '7': 'FR', '9': true };
    expect(tags.pageSend).toHaveBeenCalledExactlyOnceWith({ customVars: { site }, ...page });
    store.dispatch(new SetTag(page));
    expect(tags.pageSend.mock.lastCall![0].customVars.site['1']).toBeUndefined();
  });

  test('no dispatch waits for an answer that may never come', () => {
    const done = vi.fn();
    // Consent stays false throughout, so the work of the last two is still waiting when their
    // dispatches complete. A handler that returned its waiting stream would hold its dispatch
    // open, and the count would fall short of 3.
    for (const action of [new GlobalReinit(), new SetTag(page), new SetRichnessCategory(10)]) {
      store.dispatch(action).subscribe(done);
    }
    expect(done).toHaveBeenCalledTimes(3);
  });

  test('what waits for one saver is not kept for the next', () => {
    store.dispatch([new SetTag(page), new SetTagDispositifInfo('[ES]'), new SetRichnessCategory(3000)]);
    // Ends the three waiting subscriptions, so the consent on the next line finds nobody
    // listening.
    store.dispatch(new GlobalReinit());
    enabled$.next(true);
    expect(tags.pageSend).not.toHaveBeenCalled();
    expect(tags.identifiedVisitor).not.toHaveBeenCalled();
    expect(store.selectSnapshot(TagState.customVars)).toEqual({ '6': 'KOR', '7': 'FR' });
  });
});
