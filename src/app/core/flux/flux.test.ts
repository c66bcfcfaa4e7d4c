import { createEnvironmentInjector, EnvironmentInjector, runInInjectionContext, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { provideStore, Store } from '@ngxs/store';
import { type FinSession, SessionEnded } from '../security/auth.actions';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { partage } from '../utils/partage';
import { preremplir, type Repartition } from '../utils/repartition';
import { Flux } from './flux';
import { FluxState } from './flux.state';

interface Reponses {
  plan: string;
  montant: number;
  fonds: Record<string, number>;
}

const open = () =>
  TestBed.runInInjectionContext(
    () => new Flux<Reponses, { montant: number }>('essai', { plan: true, montant: true, fonds: true }),
  );

beforeEach(() => {
  // All tabs share it.
  const cles = new Set<string>();
  vi.spyOn(partage, 'ajouter').mockImplementation((cle) => Promise.resolve(!cles.has(cle) && !!cles.add(cle)));
  vi.spyOn(partage, 'lire').mockImplementation((cle) => Promise.resolve(cles.has(cle) ? '' : undefined));
  TestBed.configureTestingModule({ providers: [provideStore([FluxState])] });
});

test.each<[string, Partial<Reponses>, Partial<Reponses>]>([
  ['the same answer keeps those after it', { plan: 'PEE' }, { plan: 'PEE', montant: 10, fonds: { A: 10 } }],
  ['another one drops them', { plan: 'PER' }, { plan: 'PER' }],
  ['a later one keeps those before it', { montant: 20 }, { plan: 'PEE', montant: 20 }],
  ['several at once', { plan: 'PER', montant: 10 }, { plan: 'PER', montant: 10 }],
])('%s', (_, reponse, expected) => {
  const flux = open();
  flux.repondre({ plan: 'PEE', montant: 10, fonds: { A: 10 } });
  flux.repondre(reponse);
  expect(flux.reponses()).toEqual(expected);
});

test('a split that was typed anew, to the same amounts, keeps the answers after it', () => {
  const flux = TestBed.runInInjectionContext(
    () => new Flux<{ supports: Repartition; reglement: string }>('essai', { supports: true, reglement: true }),
  );
  const propose = preremplir({ unite: 'euros', lignes: { A: 60, B: 40 } });
  flux.repondre({ supports: propose, reglement: 'CHQIN' });
  flux.repondre({ supports: { ...propose, proposee: { ...propose.proposee!, saisies: ['A'] } } });
  expect(flux.reponses().reglement).toBe('CHQIN');
  expect(flux.reponses().supports?.proposee?.saisies).toEqual(['A']);
  flux.repondre({ supports: { ...propose, lignes: { A: 50, B: 50 } } });
  expect(flux.reponses().reglement).toBeUndefined();
});

test('a page that was left is found as it was, until an answer before it changes', () => {
  const flux = open();
  /** Opens the page of an answer, fills it in, and leaves it by "Retour". */
  const passer = (etape: keyof Reponses | 'envoi', url: string, saisie?: number, reponse = {}) => {
    vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue(url);
    const page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
    const champ = signal(0);
    runInInjectionContext(page, () => flux.retenir(etape, champ));
    const trouve = champ();
    if (saisie) champ.set(saisie);
    flux.repondre(reponse);
    page.destroy();
    return trouve;
  };
  flux.repondre({ plan: 'PEE', montant: 10 });
  expect([passer('fonds', '/fonds/A', 1), passer('fonds', '/fonds/B', 2)]).toEqual([0, 0]);
  // The funds of one plan say nothing about those of another.
  flux.repondre({ fonds: { A: 5 } });
  flux.repondre({ montant: 10 });
  expect([passer('fonds', '/fonds/A'), passer('fonds', '/fonds/B')]).toEqual([1, 2]);
  expect(passer('envoi', '/envoi', 4)).toBe(0);
  expect(passer('envoi', '/envoi')).toBe(4);
  // What was answered is in the answer, which another page may have changed since.
  passer('montant', '/montant', 15, { montant: 15 });
  expect([passer('montant', '/montant'), passer('envoi', '/envoi')]).toEqual([0, 0]);
  flux.repondre({ montant: 20 });
  expect(passer('fonds', '/fonds/A', 3)).toBe(0);
  flux.recommencer();
  expect(passer('fonds', '/fonds/A')).toBe(0);
});

test('an order leaves once, also from a copy of the tab, unless it was refused; while in doubt it is kept', async () => {
  const flux = open();
  flux.repondre({ plan: 'PEE' });
  const copie = TestBed.inject(Store).snapshot();
  expect([await flux.envoyer(), await flux.envoyer()]).toEqual([true, false]);

  TestBed.inject(Store).reset(copie);
  expect(flux.isEnvoye()).toBe(false);
  expect(await flux.envoyer()).toBe(false);
  expect([flux.isEnvoye(), flux.isAilleurs()]).toEqual([true, true]);

  flux.rouvrir();
  expect(flux.reponses()).toEqual({ plan: 'PEE' });
  expect(await flux.envoyer([], { montant: 10 })).toBe(true);
  flux.repondre({ plan: 'PER' });
  expect([flux.isEnDoute(), flux.reponses()]).toEqual([true, { plan: 'PEE' }]);
  const traces = [{ idOpeInd: 'A1' }];
  flux.accepter({ traces });
  expect([flux.isAccepte(), flux.resultat()]).toEqual([true, { montant: 10, traces }]);

  flux.repondre({ plan: 'PEE' });
  expect([flux.isEnvoye(), flux.resultat(), await flux.envoyer()]).toEqual([false, undefined, true]);
});

describe('after the session', () => {
  const LOGIN = '12345678';
  const page = '/essai/recap';
  const finir = (fin?: FinSession) => TestBed.inject(Store).dispatch(new SessionEnded(fin));
  const garde = () => TestBed.inject(Store).selectSnapshot(FluxState.tous);
  /** What the next login learns of it. */
  const apprendre = (flux: Flux<Reponses, { montant: number }>, login = LOGIN) => {
    vi.spyOn(TestBed.inject(Store), 'selectSnapshot').mockReturnValue({ login });
    return flux.isPartiAvant();
  };

  beforeEach(() => vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue(page));

  test('nothing stays, not even of an order that was just leaving', async () => {
    const flux = open();
    flux.repondre({ plan: 'PEE' });
    const envoi = flux.envoyer([], { montant: 10 });
    finir();
    await envoi;
    expect(garde()).toEqual({});
  });

  test.each<[string, boolean, Partial<FinSession>, (flux: Flux<Reponses>) => unknown]>([
    ['had not left', false, {}, () => 0],
    ['may have arrived', true, {}, (flux) => flux.envoyer()],
    ['was refused, as the session was over', false, { isRefuse: true }, (flux) => flux.envoyer()],
    ['was lost', false, {}, (flux) => flux.rouvrir('perdu')],
    ['had left from a copy of the tab', true, {}, (flux) => partage.ajouter(flux.id()!)],
  ])('its saver alone learns that the order which was open %s', async (_, isParti, fin, agir) => {
    const flux = open();
    flux.repondre({ plan: 'PEE', montant: 12_345 });
    flux.situer();
    await agir(flux);
    finir({ page, login: LOGIN, ...fin });
    expect(JSON.stringify(garde())).not.toMatch(/PEE|12345/);
    expect(await apprendre(flux, '87654321')).toBeUndefined();
    expect(await apprendre(flux)).toBe(isParti);
  });

  test.each([false, true])(
    'of an order on another page its page stays, where the saver has left it: %s',
    (isLaisse) => {
      const flux = open();
      flux.repondre({ plan: 'PEE' });
      flux.situer();
      if (isLaisse) flux.laisser();
      finir({ page: '/profil', login: LOGIN });
      expect(JSON.stringify(garde())).not.toMatch(/PEE|12345/);
      expect(TestBed.inject(Store).selectSnapshot(FluxState.laisseAvant)?.page).toBe(isLaisse ? page : undefined);
    },
  );
});

test.each([false, true])('pages of an order that was left are over, unless it is open: %s', async (isOuvert) => {
  const flux = open();
  const isFini = (page: number) => {
    history.replaceState({ ɵrouterPageId: page }, '');
    return flux.isFini();
  };
  flux.repondre({ plan: 'PEE' });
  const id = flux.id();
  await flux.envoyer([], { isOuvert });
  expect([flux.isEnDoute(), isFini(5)]).toEqual([true, false]);
  flux.accepter({ traces: [] });
  expect(isFini(5)).toBe(!isOuvert);
  flux.recommencer();
  expect([isFini(2), isFini(5), flux.isEnvoye(), flux.reponses()]).toEqual([!isOuvert, !isOuvert, false, {}]);

  // The next one begins after Back.
  history.replaceState({ ɵrouterPageId: 4 }, '');
  flux.ouvrir();
  expect([isFini(3), isFini(4)]).toEqual([!isOuvert, false]);
  flux.repondre({ plan: 'PER' });
  expect([isFini(3), isFini(5), flux.id() === id]).toEqual([!isOuvert, false, false]);
  flux.recommencer();
  expect([isFini(3), isFini(4)], 'given up').toEqual([!isOuvert, false]);
});
