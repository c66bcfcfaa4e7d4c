import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { TagProvider } from './tag.provider';
import { TagService } from './tag.service';

const page = { name: 'accueil', chapter1: 'dashboard', level2: 1 };
const service = { pageSend: vi.fn(), identifiedVisitor: vi.fn() };
let enabled$: BehaviorSubject<boolean>;
let tags: TagProvider;

beforeEach(() => {
  vi.clearAllMocks();
  enabled$ = new BehaviorSubject(false);
  delete window.tc_vars;
  TestBed.configureTestingModule({
    providers: [{ provide: TagService, useValue: { ...service, isEnabled$: enabled$ } }],
  });
  tags = TestBed.inject(TagProvider);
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
  tags.sendPage(page);
  expect(service.pageSend.mock.lastCall![0].customVars.site['1']).toBeUndefined();
});
