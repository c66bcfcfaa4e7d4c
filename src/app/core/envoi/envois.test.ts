import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideStore } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { HttpCancelService } from '@vek/calls';
import { EMPTY, firstValueFrom, from, map, NEVER, Observable, of, Subject, switchMap, throwError } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { ApresChangement } from '../app/apres-changement';
import { Flux, FluxState } from '../flux';
import { type Chercher, siFait } from './envoi';
import { CONDUIT, Envois } from './envois.service';
import { getEchec } from './issue';
import { type ToastLink } from '@app/core/app/toast-link.component';
import { ToastService } from '@app/core/app/toast.service';

const echec = (status: number) => new HttpErrorResponse({ status, error: { message: 'Plan fermé' } });

test.each<[string, unknown, readonly number[], string]>([
  ['a wrong password', echec(401), [], 'preuve'],
  ['a wrong code', echec(403), [], 'preuve'],
  ['a refused order', echec(422), [], 'refus'],
  ['a payment above its ceiling', echec(412), [], 'refus'],
  ['a repeated proof', echec(409), [], 'servi'],
  ['a password that was used before', echec(409), [403, 406, 409, 417], 'refus'],
  ['no connection', echec(0), [], 'inconnu'],
  ['a call that may come later', echec(408), [], 'inconnu'],
  ['a gateway that gave up', echec(504), [], 'inconnu'],
  ['an answer without what it must hold', new TypeError(), [], 'inconnu'],
])('%s', (_, failure, refus, expected) => expect(getEchec(failure, refus)).toBe(expected));

const avis = { dismiss: vi.fn(), afterDismissed: () => NEVER };
const showLink = vi.fn((..._: [dit: string, lien?: ToastLink['lien']]) => Promise.resolve(avis));
const charger = vi.fn(() => Promise.resolve());

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      provideStore([FluxState]),
      { provide: ApresChangement, useValue: { reload: vi.fn() } },
      { provide: ToastService, useValue: { charger, showLink, showSnackBar: showLink, oublierEchec: vi.fn() } },
      { provide: LexivoProvider, useValue: { translateText: (key: string) => key.split('.').at(-1) } },
    ],
  });
});

/** Records of the back end: one of before, and this one as soon as it was recorded. */
const registre = (isRecorded: boolean): { recorded: Observable<never>; chercher: Chercher } => {
  const ids = ['A1'];
  return {
    recorded: new Observable<never>((end) => {
      if (isRecorded) ids.push('A2');
      end.complete();
    }),
    chercher: () => of(ids.map((idOpeInd) => ({ idOpeInd }))),
  };
};

test.each<[string, number, boolean, boolean, object]>([
  ['recorded, and its answer lost', 504, true, true, { etat: 'accepte', traces: [{ idOpeInd: 'A2' }] }],
  ['never arrived: that of before is not taken for it', 504, false, true, { etat: 'inconnu' }],
  ['repeated by the browser with its proof', 409, true, true, { etat: 'accepte', traces: [{ idOpeInd: 'A2' }] }],
  ['repeated without a proof', 422, true, false, { etat: 'accepte', traces: [{ idOpeInd: 'A2' }] }],
  ['refused', 422, false, false, { etat: 'refuse', isPreuveFausse: false }],
  ['refused while somebody else recorded one', 422, true, true, { etat: 'refuse', isPreuveFausse: false }],
])('%s', async (_, status, isRecorded, isProuve, expected) => {
  const envois = TestBed.inject(Envois);
  const { recorded, chercher } = registre(isRecorded);
  const envoyer = () =>
    new Observable<never>((end) => recorded.subscribe({ complete: () => end.error(echec(status)) }));
  const issue = await envois.envoyer({ envoyer, chercher, isProuve });
  expect(issue).toMatchObject(expected);
});

test('orders that could not be read before are not taken for none: a lost one is not found among them', async () => {
  const [perdu, { chercher }] = [throwError(() => echec(504)), registre(false)];
  const lire = vi.fn(chercher).mockReturnValueOnce(throwError(() => echec(500)));
  expect(await TestBed.inject(Envois).envoyer({ envoyer: () => perdu, chercher: lire })).toEqual({ etat: 'inconnu' });
});

test.each([
  ['taken back already by another tab', true, 'accepte'],
  ['too late to take back', false, 'refuse'],
])('%s', async (_, isAnnule, etat) => {
  const isFait = vi.fn(() => of(isAnnule));
  const envoyer = () => throwError(() => echec(409));
  const issue = await TestBed.inject(Envois).envoyer({ envoyer, chercher: siFait(isFait), refus: [409] });
  expect(issue).toMatchObject({ etat });
  expect(isFait).toHaveBeenCalledTimes(1);
});

test('what the tab remembers leaves once, until it was refused', async () => {
  const flux = TestBed.runInInjectionContext(() => new Flux('message', {}));
  const envoyer = vi.fn((): Observable<string> => throwError(() => echec(422)));
  const essayer = () => TestBed.inject(Envois).envoyer({ envoyer, flux });
  expect(await essayer()).toMatchObject({ etat: 'refuse' });
  envoyer.mockReturnValue(EMPTY);
  expect([await essayer(), await essayer()]).toEqual([{ etat: 'inconnu' }, { etat: 'inconnu' }]);
  expect(envoyer).toHaveBeenCalledTimes(2);
});

test('a late answer never touches what began meanwhile, nor the page that opened anew', async () => {
  const router = TestBed.inject(Router);
  const flux = TestBed.runInInjectionContext(() => new Flux<{ texte: string }>('message', { texte: true }));
  const answer$ = new Subject<string>();
  await router.navigateByUrl('/message');
  flux.repondre({ texte: 'premier' });
  const issue = TestBed.inject(Envois).envoyer({ envoyer: () => answer$, flux });
  await vi.waitFor(() => expect(answer$.observed).toBe(true));
  await router.navigateByUrl('/ailleurs');
  await router.navigateByUrl('/message');
  flux.recommencer();
  flux.repondre({ texte: 'second' });
  answer$.next('reçu');
  expect(await issue).toBeUndefined();
  expect([flux.isEnvoye(), flux.reponses()]).toEqual([false, { texte: 'second' }]);
});

test('who has left the page is told in one line; after the session nobody is', async () => {
  const router = TestBed.inject(Router);
  for (const isOver of [false, true]) {
    const answer$ = new Subject<string>();
    await router.navigateByUrl('/message');
    const issue = TestBed.inject(Envois).envoyer({ envoyer: () => answer$ });
    await vi.waitFor(() => expect(answer$.observed).toBe(true));
    await router.navigateByUrl('/ailleurs');
    if (isOver) TestBed.inject(HttpCancelService).endSession();
    answer$.next('reçu');
    expect(await issue).toBeUndefined();
  }
  expect(showLink).toHaveBeenCalledTimes(1);
  expect(showLink).toHaveBeenCalledWith('accepte', expect.anything(), 'close');
  expect(router.url).toBe('/ailleurs');
});

test('who is leaving when the answer comes is told as who has left', async () => {
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/message');
  const suivante$ = new Subject<boolean>();
  router.resetConfig([{ path: '**', children: [], canActivate: [() => suivante$] }]);
  const answer$ = new Subject<string>();
  const issue = TestBed.inject(Envois).envoyer({ envoyer: () => answer$ });
  await vi.waitFor(() => expect(answer$.observed).toBe(true));
  const parti = router.navigateByUrl('/ailleurs');
  await vi.waitFor(() => expect(suivante$.observed).toBe(true));
  answer$.next('reçu');
  expect(await issue).toBeUndefined();
  expect(showLink).toHaveBeenCalledTimes(1);
  suivante$.next(true);
  suivante$.complete();
  await parti;
});

test.each([
  ['arrived, and the page is still open', false, of('L-1'), ['L-1'], 'fin'],
  ['arrived after the flow was left', true, of('L-1'), [], 'non_parti'],
  ['lost', false, throwError(() => echec(500)), [], 'echec'],
  ['lost after the page was left', true, throwError(() => echec(500)), [], 'non_parti'],
])('papers that have %s', async (_, isLeft, papiers$, lots, fin) => {
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/papiers');
  const flux = TestBed.runInInjectionContext(() => new Flux('papiers', {}));
  const papiers = () =>
    from(isLeft ? router.navigateByUrl('/ailleurs') : Promise.resolve()).pipe(switchMap(() => papiers$));
  const envoyer = vi.fn((lot?: string) => of(`reçu avec ${lot}`));
  const issue = await TestBed.inject(Envois)
    .envoyer({ avant: papiers, envoyer, flux })
    .catch(() => 'echec');
  expect(envoyer.mock.calls.flat()).toEqual(lots);
  const [dit, lien] = showLink.mock.calls.at(0) ?? [];
  expect(issue ? (issue === 'echec' ? issue : 'fin') : dit).toBe(fin);
  // Where it can be begun anew.
  await lien?.open();
  expect(router.url).toBe('/papiers');
});

test.each([
  ['a link that opened meanwhile', {}, 'non_parti'],
  ['its own page, which says why', CONDUIT, undefined],
])('a confirmed order that could not leave because of %s', async (_, extras, dit) => {
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/recap');
  const flux = TestBed.runInInjectionContext(() => new Flux('ordre', {}));
  const envoyer = vi.fn(() => EMPTY);
  const avant = () => from(router.navigateByUrl('/ailleurs', extras)).pipe(map(() => undefined));
  expect(await TestBed.inject(Envois).envoyer({ avant, envoyer, flux, isProuve: true })).toBeUndefined();
  expect(envoyer).not.toHaveBeenCalled();
  expect(showLink.mock.calls.flat()[0]).toBe(dit);
});

const perdu = () =>
  from(TestBed.inject(Router).navigateByUrl('/ailleurs')).pipe(switchMap(() => throwError(() => echec(504))));
test.each([
  ['that was left is closed', () => TestBed.inject(Envois).quitter('/recap'), 1],
  ['whose form was given up is closed', () => TestBed.inject(Envois).quitter(), 1],
  ['that has words of its own is closed', () => TestBed.inject(Envois).quitter('/recap', { key: 'papiers' }), 1],
  ['whose fate nobody knows stays', () => TestBed.inject(Envois).envoyer({ envoyer: perdu }), 0],
])('once another order is sent, the notice of one %s', async (_, dire, fois) => {
  await dire();
  expect(showLink).toHaveBeenCalledTimes(1);
  await TestBed.inject(Envois).envoyer({ envoyer: () => of('L-1') });
  expect(avis.dismiss).toHaveBeenCalledTimes(fois);
});

test('a notice that is long in coming does not deny what was sent meanwhile', async () => {
  const widget$ = new Subject<void>();
  charger.mockReturnValueOnce(firstValueFrom(widget$));
  const dite = TestBed.inject(Envois).quitter('/recap');
  await TestBed.inject(Envois).envoyer({ envoyer: () => of('L-1') });
  widget$.next();
  await dite;
  expect(showLink).not.toHaveBeenCalled();
});
