import { Injectable, signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { deviceStorage } from '@vek/common';
import { BehaviorSubject, defer, distinctUntilChanged, filter, map, type Observable, tap } from 'rxjs';
import { hasJeton } from '../app/jetons';
import { type Analytics } from '../config/config.model';
import { loadScript } from '../utils/scripts';
import { type ClickTag, type PageTag, type PublisherEvent } from './tag.model';

interface Sender {
  send(record: object): void;
}

/** The measuring script's own interface. */
interface Tracker {
  setConfig(name: string, value: unknown): void;
  page: Sender;
  click: Sender;
  publisher: Sender;
  identifiedVisitor: { set(visitor: { id: string; category: number }): void; unset(): void };
}

/** The saver's choice, as the consent platform tells it. */
export interface Consent {
  status: 'all-on' | 'all-off' | 'mixed';
  categories?: { analytics?: 'on' | 'off' };
}

declare global {
  interface Window {
    ATInternet?: { Tracker: { Tag: new () => Tracker } };
    cact?: (command: string, value: unknown) => void;
    tC?: { privacy?: { showPrivacyCenter(): void } };
  }
}

/** Outside scripts read the address: they don't meet one that opens an account or a new password. */
const isSecret = () => hasJeton(location.href);

/** The one way to the scripts that measure visits. Without them, or without the saver's consent, nothing leaves. */
@Injectable({ providedIn: 'root' })
export class TagService {
  /** Null: nothing is measured. */
  private readonly tracker$ = new BehaviorSubject<Tracker | null | undefined>(undefined);
  private analytics?: Analytics;
  /** The saver's choice on this device, once it was read. */
  readonly consent = signal<Consent | undefined>(undefined);
  /** Whether visits are measured, once that is settled. */
  readonly isEnabled$ = this.tracker$.pipe(
    filter((tracker) => tracker !== undefined),
    map(Boolean),
    distinctUntilChanged(),
  );

  /** Loads the scripts of the site, if it has some, and asks for the consent that was not yet given or refused. */
  async start(analytics: Analytics | undefined, lng: string): Promise<void> {
    if (!analytics) return this.tracker$.next(null);
    if (this.analytics || isSecret()) return;
    this.analytics = analytics;
    try {
      await Promise.all(analytics.scripts.map((src) => loadScript(src)));
      window.cact?.('consent.onUpdate', (consent: Consent) => this.enable(consent));
      const stored = await this.readConsent();
      if (stored) await this.enable(stored);
      else await this.loadBaniere(lng);
    } catch {
      // Scripts that a browser blocks measure nothing, and the application goes on.
      this.tracker$.next(null);
    }
  }

  async readConsent(): Promise<Consent | undefined> {
    const stored = await deviceStorage.get('consent');
    this.consent.set(stored ? JSON.parse(stored) : undefined);
    return this.consent();
  }

  /** Agrees to all measuring, or refuses it. */
  choose(status: 'all-on' | 'all-off') {
    window.cact?.('consent.update', { status });
    void this.enable({ status });
  }

  /** Follows the saver's choice, and keeps it on this device. */
  async enable(consent: Consent): Promise<void> {
    this.consent.set(consent);
    void deviceStorage.set('consent', JSON.stringify(consent));
    const allowed = consent.status === 'all-on' || consent.categories?.analytics === 'on';
    if (allowed && this.analytics && !window.ATInternet)
      await loadScript(this.analytics.traceur).catch(() => undefined);
    // The saver may have changed the choice meanwhile.
    if (consent !== this.consent()) return;
    if (!allowed || !window.ATInternet) return this.tracker$.next(null);
    const tracker = new window.ATInternet.Tracker.Tag();
    tracker.setConfig('disableCookie', false);
    tracker.setConfig('site', Capacitor.isNativePlatform() ? this.analytics?.siteApp : this.analytics?.siteWeb);
    this.tracker$.next(tracker);
  }

  /** Ends once the consent banner is there; fails when it can't be loaded. */
  async loadBaniere(lng: string): Promise<void> {
    const baniere = this.analytics?.banieres[lng];
    if (!baniere) throw new Error(`No consent banner in ${lng}`);
    await loadScript(baniere);
  }

  /** Lets the saver change an earlier choice. Fails while the consent platform is not there. */
  async showPrivacyCenter(lng: string): Promise<void> {
    await this.loadBaniere(lng);
    window.tC!.privacy!.showPrivacyCenter();
  }

  private get tracker() {
    return isSecret() ? undefined : this.tracker$.value;
  }

  pageSend(tag: PageTag) {
    this.tracker?.page.send(tag);
  }

  click(tag: ClickTag) {
    this.tracker?.click.send(tag);
  }

  publish(impression: PublisherEvent) {
    this.tracker?.publisher.send({ impression });
  }

  /** Says that something leaves for the back end, a file or a change with its bundle, and what came back. */
  publishEnvoi<T>(
    envoi$: Observable<T>,
    quoi: Pick<PublisherEvent, 'format'> & Partial<PublisherEvent>,
  ): Observable<T> {
    const dire = (creation: string, variant = '[ok]') =>
      this.publish({ campaignId: '[upload_fichier]', creation, variant, ...quoi });
    return defer(() => {
      dire('[envoi]');
      return envoi$;
    }).pipe(
      tap({
        complete: () => dire('[retour_serveur]'),
        error: ({ status = 0 }: { status?: number }) =>
          dire('[retour_serveur]', [0, 408, 503].includes(status) ? '[timeout]' : '[nok]'),
      }),
    );
  }

  identifiedVisitor(id: string, category: number) {
    this.tracker?.identifiedVisitor.set({ id, category });
  }

  forgetVisitor() {
    this.tracker$.value?.identifiedVisitor.unset();
  }
}
