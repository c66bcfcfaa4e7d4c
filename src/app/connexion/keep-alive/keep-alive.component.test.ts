import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { NavigationService } from '@app/core/app/navigation.service';
import { IdentityService } from '@app/core/biometrie';
import { noterActivite, ouvrirSession } from '@app/core/security/activite';
import { SessionService } from '@app/core/security/session.service';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { environment } from '@env';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { KeepAliveComponent } from './keep-alive.component';

describe('KeepAliveComponent', () => {
  const navigateByUrl = vi.fn(async () => true);
  const currentNavigation = vi.fn<() => { extractedUrl: string } | null>(() => null);
  const resume = vi.fn();
  let closed: Subject<{ disconnect: boolean } | undefined>;
  const open = vi.fn(() => ({
    afterClosed: () => closed,
    close: () => closed.next(undefined),
    componentInstance: { close: (disconnect: boolean) => closed.next({ disconnect }) },
  }));
  /** The question has a place in the browser's history: Back was pressed, and it is left. */
  let revenir: () => void;
  let quitterPlace: () => void;
  const tenirPlace = vi.fn((_dialog: unknown, retour: () => void) => {
    revenir = retour;
    return new Promise<void>((resolve) => (quitterPlace = resolve));
  });

  const isEnRoute = vi.fn(() => false);

  const left = (comeBackTo?: string) => ['/logout', { state: { comeBackTo } }] as const;

  async function start(hasStoredSession: unknown = false) {
    const identity = {
      isSessionStored: signal(false),
      hasStoredSession: async () => identity.isSessionStored.set((await hasStoredSession) as boolean),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: MatDialog, useValue: { open } },
        { provide: Dialogs, useValue: { tenirPlace, isEnRoute } },
        { provide: Router, useValue: { navigateByUrl, currentNavigation, url: '/journal' } },
        { provide: SessionService, useValue: { resume } },
        { provide: NavigationService, useValue: { isAilleurs: false } },
        { provide: IdentityService, useValue: identity },
      ],
    });
    ouvrirSession();
    const fixture = TestBed.createComponent(KeepAliveComponent);
    await vi.advanceTimersByTimeAsync(0);
    return fixture;
  }
  const wait = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);
  /** The clock goes on, the timers of a sleeping phone don't. */
  const sleep = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);

  beforeEach(() => {
    vi.clearAllMocks();
    vi.useFakeTimers();
    closed = new Subject();
    environment.production = true;
  });
  afterEach(() => {
    environment.production = false;
    vi.useRealTimers();
  });

  test('asks after 479 s without a sign, and starts over when the saver stays', async () => {
    await start();
    wait(478);
    // Who can not see reads on with the keys.
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
    wait(478);
    expect(open).not.toHaveBeenCalled();
    wait(1);
    expect(open).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ disableClose: true }));

    document.body.click();
    wait(60);
    closed.next({ disconnect: false });
    wait(478);
    expect(open).toHaveBeenCalledOnce();
    wait(1);
    expect(open).toHaveBeenCalledTimes(2);
  });

  test.each([
    ['has left the question', () => quitterPlace()],
    ['says nothing', () => wait(1)],
  ])('logs out once when the saver leaves, as soon as the history %s', async (_name, finir) => {
    await start();
    wait(479);
    closed.next({ disconnect: true });
    await vi.advanceTimersByTimeAsync(999);
    expect(navigateByUrl).not.toHaveBeenCalled();
    finir();
    await vi.advanceTimersByTimeAsync(0);
    expect(navigateByUrl).toHaveBeenCalledExactlyOnceWith(...left());
    await vi.advanceTimersByTimeAsync(1_000_000);
    expect(navigateByUrl).toHaveBeenCalledOnce();
  });

  test('Back stays', async () => {
    await start();
    wait(479);
    wait(60);
    revenir();
    wait(478);
    expect(open).toHaveBeenCalledOnce();
    expect(navigateByUrl).not.toHaveBeenCalled();
  });

  test('a touch does not bring back a session that slept too long', async () => {
    await start();
    sleep(3600);
    document.body.click();
    expect(navigateByUrl).toHaveBeenCalledExactlyOnceWith(...left('/journal'));
  });

  test('asks when the phone wakes up in between, and no more once the saver goes on in a copy of the tab', async () => {
    await start();
    sleep(539);
    wait(1);
    expect(open).toHaveBeenCalledOnce();
    noterActivite();
    wait(470);
    expect(open).toHaveBeenCalledOnce();
    wait(60);
    expect(open).toHaveBeenCalledTimes(2);
    expect(navigateByUrl).not.toHaveBeenCalled();
  });

  test.each([
    { background: 59, hasStoredSession: false, logouts: 0 },
    { background: 60, hasStoredSession: false, logouts: 1 },
    { background: 60, hasStoredSession: true, logouts: 0 },
    { background: 60, hasStoredSession: new Promise(() => undefined), logouts: 1 },
  ])(
    '$background s in the background, biometrics $hasStoredSession',
    async ({ background, hasStoredSession, logouts }) => {
      await start(hasStoredSession);
      document.dispatchEvent(new Event('pause'));
      sleep(background);
      document.dispatchEvent(new Event('resume'));
      wait(10);
      expect(navigateByUrl).toHaveBeenCalledTimes(logouts);
    },
  );

  test('who comes back while an order leaves reads what became of it', async () => {
    await start();
    isEnRoute.mockReturnValue(true);
    document.dispatchEvent(new Event('pause'));
    sleep(120);
    document.dispatchEvent(new Event('resume'));
    expect(navigateByUrl).not.toHaveBeenCalled();
    isEnRoute.mockReturnValue(false);
    wait(10);
    expect(navigateByUrl).not.toHaveBeenCalled();
  });

  test.each([
    ['a photo of a paper', '<label><input type="file" /></label>'],
    ['the code of an order', '<app-cadre-flux><span></span></app-cadre-flux>'],
    ['a bank account to copy', '<form><span></span></form>'],
    ['a message to write', '<textarea></textarea><span></span>'],
    ['reading a document', '<a target="_blank"><span></span></a>'],
    ['a call', '<a href="tel:+33100000000"><span></span></a>'],
  ])('%s may take longer than another way out of the application, but not for ever', async (_name, html) => {
    await start();
    const place = document.createElement('div');
    place.innerHTML = html;
    document.body.append(place);
    const touche = place.querySelector<HTMLElement>('label, span')!;
    const leave = (seconds: number) => {
      document.dispatchEvent(new Event('pause'));
      sleep(seconds);
      document.dispatchEvent(new Event('resume'));
    };
    touche.click();
    leave(400);
    document.body.click();
    expect(navigateByUrl).not.toHaveBeenCalled();
    leave(59);
    touche.click();
    leave(600);
    expect(navigateByUrl).toHaveBeenCalledExactlyOnceWith(...left('/journal'));
    place.remove();
  });

  test.each([
    ['before', ['/prime/L-INT'], [true]],
    ['after', ['', '/prime/L-INT'], [false, true]],
  ])('a link that opens just %s the session ends leads to its page after the login', async (_name, pages, moves) => {
    await start();
    document.dispatchEvent(new Event('pause'));
    sleep(300);
    for (const page of pages) currentNavigation.mockReturnValueOnce(page ? { extractedUrl: page } : null);
    for (const move of moves) navigateByUrl.mockResolvedValueOnce(move);
    document.dispatchEvent(new Event('resume'));
    await vi.advanceTimersByTimeAsync(0);
    expect(navigateByUrl.mock.calls.at(-1)).toEqual(left('/prime/L-INT'));
    expect(navigateByUrl).toHaveBeenCalledTimes(moves.length);
  });

  test('after a document, who leaves by another touch has a minute', async () => {
    await start();
    const lien = Object.assign(document.createElement('a'), { target: '_blank' });
    document.body.append(lien);
    lien.click();
    document.body.click();
    lien.remove();
    document.dispatchEvent(new Event('pause'));
    sleep(60);
    document.dispatchEvent(new Event('resume'));
    expect(navigateByUrl).toHaveBeenCalledOnce();
  });

  test('leaves a session whose signs the browser has emptied', async () => {
    await start();
    wait(10);
    expect(resume).not.toHaveBeenCalled();
    localStorage.clear();
    wait(1);
    expect(resume).toHaveBeenCalled();
  });

  test('watches nothing after the session, nor outside production', async () => {
    (await start()).destroy();
    wait(1000);
    environment.production = false;
    TestBed.resetTestingModule();
    await start();
    wait(1000);
    expect(open).not.toHaveBeenCalled();
    expect(navigateByUrl).not.toHaveBeenCalled();
  });
});
