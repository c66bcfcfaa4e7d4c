/*
 * Drives TagService through its consent callback, with a fake tracker and a fake consent platform
 * on window. A test starts the service, answers through choose and looks at what reached the
 * tracker, at isEnabled$ or at the script elements in the page. The globals and the stored choice
 * are removed after each test, since a kept consent would be picked up by the next start.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Consent, TagService } from './tag.service';

const event = { campaignId: '[upload_fichier]', creation: '[envoi]', variant: '[ok]', format: '[a_priori]' };
const site = {
  traceur: 'https://traceur.example/t.js',
  scripts: [],
  banieres: {},
  siteWeb: '100001',
  siteApp: '100002',
};
const tracker = { setConfig: vi.fn(), publisher: { send: vi.fn() } };
/**
 * Filled when start registers its callback through cact, so a test can answer only after start.
 */
let choose: (consent: Consent) => void;

beforeEach(() => {
  vi.clearAllMocks();
  window.ATInternet = {
    Tracker: {
      Tag: vi.fn(function () {
        // The service calls this with new, and a constructor that returns an object yields that
        // object: every instance is the one shared tracker.
        return tracker;
      }) as never,
    },
  };
  window.cact = vi.fn((_command, callback) => (choose = callback as typeof choose));
});
afterEach(() => {
  delete window.ATInternet;
  delete window.cact;
  localStorage.clear();
});

test('sends nothing before the saver agrees nor after a refusal, and remembers the choice', async () => {
  const tags = TestBed.inject(TagService);
  const settled: boolean[] = [];
  tags.isEnabled$.subscribe((isEnabled) => settled.push(isEnabled));
  // The site has no banner for fr-FR, so start ends in its catch and settles on false. The refusal
  // that follows gives false again, which distinctUntilChanged holds back: hence a single entry in
  // settled.
  await tags.start(site, 'fr-FR');
  tags.publish(event);
  choose({ status: 'mixed', categories: { analytics: 'off' } });
  expect(settled).toEqual([false]);
  tags.publish(event);
  expect(tracker.publisher.send).not.toHaveBeenCalled();

  // ATInternet is already on window, so enable has nothing to load and the tracker is in place as
  // soon as choose returns.
  choose({ status: 'all-on' });
  tags.publish(event);
  expect(tracker.publisher.send).toHaveBeenCalledExactlyOnceWith({ impression: event });
  expect(tracker.setConfig).toHaveBeenCalledWith('site', '100001');

  // A fresh service knows the choice only from the device. Its first publish is the second send in
  // all, and the one after the refusal adds none.
  TestBed.resetTestingModule();
  const later = TestBed.inject(TagService);
  await later.start(site, 'fr-FR');
  later.publish(event);
  choose({ status: 'all-off' });
  later.publish(event);
  expect(tracker.publisher.send).toHaveBeenCalledTimes(2);
});

test('the tracker loads once the saver agrees, and nothing on a page whose address opens an account', async () => {
  const traceur = () => document.querySelector(`script[src="${site.traceur}"]`);
  delete window.ATInternet;
  const tags = TestBed.inject(TagService);
  location.hash = '#/connexion/pwd-reset/secret';
  await tags.start(site, 'fr-FR');
  expect(window.cact).not.toHaveBeenCalled();
  // The start on the secret address returned before it kept the settings, so this second start is
  // not taken for a repeat.
  location.hash = '#/connexion';
  await tags.start(site, 'fr-FR');
  choose({ status: 'all-off' });
  expect(traceur()).toBeNull();
  choose({ status: 'all-on' });
  expect(traceur()).not.toBeNull();
});

test('a site without analytics asks for no consent, and nothing waits for one', async () => {
  const tags = TestBed.inject(TagService);
  const settled = vi.fn();
  tags.isEnabled$.subscribe(settled);
  expect(settled).not.toHaveBeenCalled();
  await tags.start(undefined, 'fr-FR');
  expect(window.cact).not.toHaveBeenCalled();
  expect(settled).toHaveBeenCalledExactlyOnceWith(false);
});
