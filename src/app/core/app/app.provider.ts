import { inject, Injectable, linkedSignal, signal } from '@angular/core';
import { type ActivatedRoute, type NavigationExtras, type Params, Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { type PageTag, TagProvider, TagService } from '../atinternet';
import { NavigationService } from './navigation.service';
import { AuthState } from '../security';
import { getMarque } from '../security/marque';
import { AppSetRedirectUrl } from './app.actions';
import { isOnTheWay } from './app.model';
import { AppState } from './app.state';
import { commeQuittee } from './page-quittee';
import { getPageAvant, getPagesAvant } from './pages-avant';
import { type SnackBar, ToastService } from './toast.service';

/** The page frame, for every screen. Each business domain has a slice of its own. */
@Injectable({ providedIn: 'root' })
export class AppProvider {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly navigationService = inject(NavigationService);
  private readonly visites = inject(TagProvider);
  private readonly toast = inject(ToastService);
  readonly tag = inject(TagService);

  /** Whether the session still lives knows the back end alone, whose clock counts. */
  get isAuthenticated() {
    return !!this.store.selectSnapshot(AuthState.authentication);
  }

  // Navigation and history

  /** On a phone: ends once the link that opened the application, if there is one, is followed. */
  lien?: Promise<unknown>;

  navigate(commands: unknown[], queryParams?: Params | null, extras?: NavigationExtras): Promise<boolean> {
    return this.router.navigate(commands, { ...extras, queryParams });
  }

  navigateExternal(url: string) {
    this.navigationService.navigateExternal(url);
  }

  /** Returns to the page that the saver came from, as it was left. */
  back() {
    const avant = this.isAuthenticated ? getPageAvant() : (getPagesAvant()[0] ?? '/connexion');
    void this.router.navigateByUrl(avant, commeQuittee(avant));
  }

  get redirectUrl() {
    return this.store.selectSnapshot(AppState.redirectUrl);
  }
  /** The page to open for this saver, once nothing stands before it. */
  setRedirectUrl(url?: string) {
    const login = url && this.store.selectSnapshot(AuthState.authentication)?.login;
    return this.store.dispatch(new AppSetRedirectUrl(url, login));
  }
  /** Where a login leads in the end: to the page that this saver asked for before, or home. */
  get pageDemandee(): string {
    const { redirectUrl } = this;
    const owner = this.store.selectSnapshot(AppState.redirectMarque);
    const isTheirs = !owner || owner === getMarque(this.store.selectSnapshot(AuthState.authentication)?.login);
    return redirectUrl && isTheirs && !isOnTheWay(redirectUrl) ? redirectUrl : '/dashboard';
  }

  // Page frame

  /** The open page. What it asks of the frame counts as long as it stands there. */
  readonly page = signal<ActivatedRoute | undefined>(undefined);
  /** The browser names the page as its heading does: a translation key, or a plain text. A page sets it once it is open. */
  readonly titre = linkedSignal((): string => this.page()?.snapshot.data['title'] ?? '');

  /** The page shows itself what the saver can do: the frame need not. */
  readonly isActionVisible = signal(false);
  /** An order is being filled in: another version would begin it anew. */
  readonly isEnSaisie = signal(false);

  /** All of the screen waits. */
  readonly loading = this.navigationService.loading;
  /** Of the phone app: there is a newer version, or this one works no more. */
  readonly version = signal<'ancienne' | 'perimee' | undefined>(undefined);
  showSnackBar(payload: SnackBar) {
    this.toast.dire(payload);
  }
  /** For what is tried again. What is sent, or opened outside, does it by itself. */
  oublierEchec() {
    this.toast.oublierEchec();
  }

  // Measuring

  setTc_vars(page: PageTag) {
    this.visites.sendPage(page);
  }
}
