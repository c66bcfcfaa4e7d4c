import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Store } from '@ngxs/store';
import { finalize, type Observable, of, tap } from 'rxjs';
import { ExternalNavigation } from './app.actions';

/** Ways out of the application, and the browser's own history. */
@Injectable({ providedIn: 'root' })
export class NavigationService {
  private readonly location = inject(Location);
  private readonly store = inject(Store);

  /** The path inside the hash, with its query. */
  get currentUrl(): string {
    return this.location.path();
  }

  /** Steps back and answers the path that is being left. */
  back(): string {
    this.location.back();
    return this.currentUrl;
  }

  navigateExternal(url: string) {
    this.navigateExternalLater(of(url)).subscribe();
  }

  /**
   * Opens an address that is still to come. Browsers open a window only in the click itself: it opens at once, gets its
   * address when that is there, and closes when none comes.
   */
  navigateExternalLater(url$: Observable<string>): Observable<string> {
    let opened = Capacitor.isNativePlatform() ? null : window.open('', '_blank');
    return url$.pipe(
      tap((url) => {
        if (!/^https?:$/.test(new URL(url).protocol)) throw new Error('Only web pages open outside');
        this.show(url, opened);
        opened = null;
      }),
      finalize(() => opened?.close()),
    );
  }

  private async show(url: string, opened: Window | null) {
    if (Capacitor.isNativePlatform()) {
      const { Browser } = await import('@capacitor/browser');
      await Browser.open({ url });
    } else if (opened) {
      opened.opener = null;
      opened.location.href = url;
    } else {
      this.store.dispatch(new ExternalNavigation(url));
    }
  }
}
