import { Component, DestroyRef, inject } from '@angular/core';
import { MatDialog, type MatDialogRef } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { NavigationService } from '@app/core/app/navigation.service';
import { IdentityService } from '@app/core/biometrie';
import { getTempsRestant, isSessionOuverte, noterActivite } from '@app/core/security/activite';
import { SessionService } from '@app/core/security/session.service';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { environment } from '@env';
import { KeepAliveModalComponent, type KeepAliveResult } from './keep-alive-modal.component';

/** Seconds that the saver has to answer the question, at the end of the time without a sign. */
const TIMER_FOR_KEEPING_IT_ALIVE = 2 * 60;
/** How long, in milliseconds, the logout waits for the browser's history. */
const PATIENCE = 1_000;
/** Seconds in the background before the session ends, where biometrics don't protect it. */
const TIMER_WHEN_LEAVING_APP = 60;

/**
 * Ends a session that nobody uses. Every second it compares the clock with the last sign of the saver, here or in a copy
 * of this tab: a phone that slept freezes timers, not the clock.
 */
@Component({ selector: 'app-keep-alive', template: '' })
export class KeepAliveComponent {
  private readonly widget = inject(MatDialog);
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  private readonly identity = inject(IdentityService);
  private readonly sessions = inject(SessionService);
  private readonly navigation = inject(NavigationService);
  private readonly stop = new AbortController();
  private leftAt?: number;
  private dialog?: MatDialogRef<KeepAliveModalComponent, KeepAliveResult>;
  /** Ends once the question has no place in the browser's history any more. */
  private libre?: Promise<void>;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop.abort());
    if (!environment.production) return;

    const { signal } = this.stop;
    const timer = setInterval(() => this.check(), 1000);
    signal.addEventListener('abort', () => clearInterval(timer));
    for (const sign of ['click', 'keydown', 'input', 'scroll']) {
      document.addEventListener(sign, () => this.noteActivity(), { signal, capture: true, passive: true });
    }
    document.addEventListener('click', ({ target }) => (this.navigation.isAilleurs = ouvreAilleurs(target)), {
      signal,
      capture: true,
    });
    document.addEventListener('pause', () => (this.leftAt = this.isAttendu() ? undefined : Date.now()), { signal });
    document.addEventListener('resume', () => this.comeBack(), { signal });
    // The way back to a page that the browser has kept.
    addEventListener('pageshow', () => this.check(), { signal });
    // Without an answer the session counts as not protected.
    this.identity.hasStoredSession().catch(() => undefined);
  }

  /** What a page asks for may stand in another application: a code, an account number, a photo, the bank's agreement. */
  private isAttendu(): boolean {
    return this.navigation.isAilleurs || !!document.querySelector('app-cadre-flux, form, textarea, [type=file]');
  }

  /** A touch that wakes a phone does not bring back a session whose time was over. */
  private noteActivity() {
    this.check();
    if (!this.dialog) noterActivite();
  }

  private comeBack() {
    this.check();
    this.leftAt = undefined;
    this.navigation.isAilleurs = false;
  }

  private check() {
    // The session has ended in another page, or the browser has emptied its storage.
    if (!isSessionOuverte()) return void this.sessions.resume();
    const left = getTempsRestant();
    const away = this.leftAt !== undefined && secondsSince(this.leftAt) >= TIMER_WHEN_LEAVING_APP;
    // Who comes back while an order leaves reads what became of it.
    if ((away && !this.identity.isSessionStored() && !this.dialogs.isEnRoute()) || left <= 0) this.logout(true);
    else if (left > TIMER_FOR_KEEPING_IT_ALIVE) this.dialog?.close();
    else if (!this.dialog) this.ask();
  }

  /** Also while a page is changing, when `Dialogs` opens nothing. Back stays, as the button does. */
  private ask() {
    const dialog = this.widget.open<KeepAliveModalComponent, unknown, KeepAliveResult>(KeepAliveModalComponent, {
      disableClose: true,
      ariaDescribedBy: 'temps-restant',
      panelClass: 'mat-vek-dialog',
    });
    this.dialog = dialog;
    this.libre = this.dialogs.tenirPlace(dialog, () => dialog.componentInstance.close(false));
    dialog.afterClosed().subscribe((result) => {
      this.dialog = undefined;
      if (result?.disconnect) this.logout(getTempsRestant() <= 0);
      else if (result) noterActivite();
    });
  }

  /** A saver whose time ran out is told so, and comes back to this page, or to the one that a link is opening. */
  private async logout(isTimeOver: boolean) {
    if (this.stop.signal.aborted) return;
    this.stop.abort();
    this.dialog?.close();
    const getPage = () => this.router.currentNavigation()?.extractedUrl.toString() ?? this.router.url;
    const leave = () =>
      this.router.navigateByUrl('/logout', { state: { comeBackTo: isTimeOver ? getPage() : undefined } });
    // Two moves at once would lead elsewhere; but nothing keeps a session open.
    if (this.libre) await Promise.race([this.libre, new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
    // A link that opens in that very moment takes the place of the first move.
    if (!(await leave())) leave();
  }
}

/** A document to read, or a call. */
const ouvreAilleurs = (target: EventTarget | null) =>
  target instanceof Element && !!target.closest('a[target=_blank], a[href^="tel:"]');

const secondsSince = (time: number) => (Date.now() - time) / 1000;
