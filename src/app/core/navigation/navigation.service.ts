import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { type Route, Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { Store } from '@ngxs/store';
import { finalize, type Observable, of, tap } from 'rxjs';
import { ExternalNavigation } from '../app/app.actions';

/** Ways out of the application, and the browser's own history. */
@Injectable({ providedIn: 'root' })
export class NavigationService {
  private readonly location = inject(Location);
  private readonly store = inject(Store);
  private readonly router = inject(Router);

  /**
   * Whether the application has this page, by its whole path: links to features that are still to come are not shown. A
   * feature that loads later names the pages inside it that others link to: `data: { pages: ['abondement/:id'] }`.
   */
  exists(page: string): boolean {
    return hasPage(this.router.config, page.split('/'));
  }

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

function hasPage(routes: Route[], segments: string[]): boolean {
  return routes.some(({ path = '', pathMatch, children, data, loadChildren }) => {
    const rest = path === '**' ? undefined : after(path, segments);
    if (!rest) return false;
    if (!rest.length) return !children?.length || hasPage(children, rest);
    if (pathMatch === 'full') return false;
    if (children) return hasPage(children, rest);
    const pages: string[] = (loadChildren && data?.['pages']) ?? [];
    return pages.some((inside) => after(inside, rest)?.length === 0);
  });
}

/** What follows the path; nothing where it leads elsewhere. */
function after(path: string, segments: string[]): string[] | undefined {
  const parts = path.split('/').filter(Boolean);
  const isMatch = parts.every((part, i) => (part.startsWith(':') ? segments[i] : part === segments[i]));
  return isMatch ? segments.slice(parts.length) : undefined;
}
