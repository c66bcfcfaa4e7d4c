/*
 * Runs TagProvider against a fake TagService whose consent stream the tests drive by hand. What is
 * checked is when the waiting work is released, dropped or merged with the site variables, by
 * looking at the calls that reach the fake.
 */
import { TestBed } from '@angular/core/testing';
import { ReplaySubject } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { TagProvider } from './tag.provider';
import { TagService } from './tag.service';

const page = { name: 'accueil', chapter1: 'dashboard', level2: 1 };
const service = { pageSend: vi.fn(), identifiedVisitor: vi.fn() };
/**
 * Empty until a test emits, which stands for a saver who has not answered. A first value of false
 * would already count as a refusal.
 */
let enabled$: ReplaySubject<boolean>;
let tags: TagProvider;

beforeEach(() => {
  vi.clearAllMocks();
  enabled$ = new ReplaySubject(1);
  delete window.tc_vars;
  TestBed.configureTestingModule({
    providers: [{ provide: TagService, useValue: { ...service, isEnabled$: enabled$ } }],
  });
  tags = TestBed.inject(TagProvider);
  // A page waits for both '6' and '7', so without this no test would see one sent. 'kor' is kept
  // as 'KOR' and 'fr-FR' as 'FR'.
  tags.setEdition('kor', 'fr-FR');
});

test('sends a page once the saver agrees, with the variables of that moment and its own', () => {
  tags.sendPage({ ...page, customVars: { site: { '1': '[ER]' } } });
  tags.setCloneur(true);
  expect(service.pageSend).not.toHaveBeenCalled();
  expect(window.tc_vars).toBeUndefined();

  enabled$.next(true);
  const site = { '1': '[ER]', '6': 'KOR', '7': 'FR', '9': true };
  expect(service.pageSend).toHaveBeenCalledExactlyOnceWith({ customVars: { site }, ...page });
  // The '[ER]' of the first page went into that tag alone, not into the shared variables, so this
  // page has no '1'.
  tags.sendPage(page);
  expect(service.pageSend.mock.lastCall![0].customVars.site['1']).toBeUndefined();
});

test('a refusal drops the pages that wait, and those of before a later consent are never sent', () => {
  tags.sendPage({ ...page, name: 'avant' });
  enabled$.next(false);
  tags.sendPage({ ...page, name: 'refus' });
  tags.setEpargne(100);
  enabled$.next(true);
  expect(service.pageSend).not.toHaveBeenCalled();
  // Consent is there now, but setIndividu never ran, so there is no id to send a class of savings
  // for.
  tags.setEpargne(100);
  expect(service.identifiedVisitor).not.toHaveBeenCalled();
  tags.sendPage(page);
  expect(service.pageSend).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(page));
});
