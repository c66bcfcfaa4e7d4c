import { inject, Injectable, Injector, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { Store } from '@ngxs/store';
import { concatMap, finalize, type Observable, of, tap } from 'rxjs';
import { LexivoProvider } from '@vek/texts';
import { ExternalNavigation } from './app.actions';
import { getNumero } from './numero-page';
import { ToastService } from './toast.service';

/** Ways out of the application, and the browser's own history. */
@Injectable({ providedIn: 'root' })
export class NavigationService {
  private readonly store = inject(Store);
  private readonly injector = inject(Injector);

  readonly loading = signal(false);

  /** A phone shows what was opened last in place of the application: a document to read, a call. */
  isAilleurs = false;

  /** The state that the page was opened with. Its component may be drawn only once the navigation has ended. */
  get state(): Record<string, string | undefined> {
    const router = this.injector.get(Router);
    return (router.currentNavigation() ?? router.lastSuccessfulNavigation())?.extras.state ?? {};
  }

  /** Loads the application anew, as it is or at a route: of the page's entry in the history only its number stays then. */
  restart(route?: string) {
    if (route) history.replaceState(getNumero(), '', `#${route}`);
    // A move in that very moment would keep this page, and with it what it knows of the former saver.
    addEventListener('hashchange', () => location.reload());
    location.reload();
  }

  navigateExternal(url: string) {
    this.navigateExternalLater(of(url)).subscribe({
      error: () => this.injector.get(ToastService).dire({ message: 'ui.component.fenetre.sans_adresse' }),
    });
  }

  /**
   * Opens a window whose page is still to come: browsers open one only in the click itself. It has no way back into this
   * page, and nothing of the session, of which browsers give each new window a copy. A phone, or the browser within another
   * application, may have one window alone, which it would hand out: there none opens.
   */
  openWindow(name = '_blank'): Window | null {
    this.injector.get(ToastService).oublierEchec();
    if (Capacitor.isNativePlatform() || /; wv\)/.test(navigator.userAgent)) return null;
    const opened = window.open('', name);
    if (opened === window) return null;
    try {
      if (opened) {
        opened.opener = null;
        opened.sessionStorage.clear();
        // Else a phone draws it as wide as a desk, in letters too small to read.
        const largeur = Object.assign(opened.document.createElement('meta'), {
          name: 'viewport',
          content: 'width=device-width',
        });
        opened.document.head.append(largeur);
        opened.document.body.textContent = this.injector
          .get(LexivoProvider)
          .translateText('ui.component.fenetre.attente');
      }
    } catch {
      // A partner's page is there already: that one is the partner's.
    }
    return opened;
  }

  /** Opens an address that is still to come. The window closes when none comes; a phone has none, and shows the wait here. */
  navigateExternalLater(url$: Observable<string>): Observable<string> {
    let opened = this.openWindow();
    return url$.pipe(
      concatMap((url) => {
        if (!/^https?:$/.test(new URL(url).protocol)) throw new Error('Only web pages open outside');
        const page = this.show(url, opened);
        opened = null;
        return page;
      }),
      finalize(() => opened?.close()),
      tap({ subscribe: () => this.attendre(true), finalize: () => this.attendre(false) }),
    );
  }

  private attendre(isEnAttente: boolean) {
    if (Capacitor.isNativePlatform()) this.loading.set(isEnAttente);
  }

  private async show(url: string, opened: Window | null): Promise<string> {
    if (Capacitor.isNativePlatform()) {
      const { Browser } = await import('@capacitor/browser');
      this.isAilleurs = true;
      await Browser.open({ url });
    } else if (opened) {
      opened.location.href = url;
    } else {
      this.store.dispatch(new ExternalNavigation(url));
    }
    return url;
  }
}
