import { Location } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  Injector,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { Title } from '@angular/platform-browser';
import { GuardsCheckEnd, NavigationEnd, NavigationError, Router, RouterOutlet } from '@angular/router';
import { environment } from '@env';
import { Capacitor } from '@capacitor/core';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { LexivoSetLanguageAction, LexivoProvider } from '@vek/texts';
import { API_CONFIG, HttpCancelService, withBasicAuth } from '@vek/calls';
import { map, of, switchMap, timer } from 'rxjs';
import { annoncerStatuts } from './core/app/annonces';
import { retenirDoubleClic } from './core/app/double-clic';
import { garderEnPlace } from './core/app/en-place';
import { pardonnerGlissades } from './core/app/glissades';
import { garderEnVue, rendreFocus } from './core/app/focus';
import { oterJetons } from './core/app/jetons';
import { numeroterAdressesTapees } from './core/app/numero-page';
import './core/app/ouverts';
import { retrouverPages } from './core/app/page-quittee';
import { nommerSessions } from './core/app/page-session';
import { retenirPagesAvant } from './core/app/pages-avant';
import { ExternalNavigation, ScriptNotLoaded } from './core/app/app.actions';
import { NavigationService } from './core/app/navigation.service';
import { hasSession } from './app.guards';
import { isOnTheWay, type NavigationData } from './core/app/app.model';
import { ConfigDeviceInfoRequest, ConfigRequest, ConfigState } from './core/config';
import { IndividuRequest } from './core/individu/individu.actions';
import { AuthState } from './core/security';
import { followVersions } from './core/app/service-worker';
import { isScriptFailure } from './core/utils/scripts';
import { appToUpdate } from './core/app/versions';
import { KeepAliveComponent } from './connexion/keep-alive/keep-alive.component';
import { I18nDebuggerComponent, TradComponent, TranslatePipe } from './shared/texte';
import { EnteteComponent } from './shared/page/entete.component';
import { NavbarComponent } from './shared/page/navbar.component';
import { PourEpargnantComponent } from './shared/page/pour-epargnant.component';
import { SpinnerComponent } from './shared/page/spinner.component';
import { AppProvider } from './core/app/app.provider';
import { TagProvider } from './core/atinternet';

declare global {
  /** Settings of the site for the pages around the application. */
  var settings: { mobileAndroidUrls: Record<string, string>; mobileIosUrls: Record<string, string> } | undefined;
}

/** Something that the saver may open: an address the browser did not open itself, or a new version of this page. */
interface Notice {
  key: string;
  url?: string;
  update?: () => void;
}

const NOUVELLE = 'ui.component.notice.update';
const MANQUE = 'ui.component.notice.script';
/** Milliseconds for which a move to another page goes without a word. */
const ENTENDU = 300;

@Component({
  selector: 'app-root',
  imports: [
    EnteteComponent,
    I18nDebuggerComponent,
    KeepAliveComponent,
    NavbarComponent,
    PourEpargnantComponent,
    RouterOutlet,
    SpinnerComponent,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './app.component.html',
  styles: `
    :host,
    #contenu {
      display: flex;
      flex: 1;
      flex-direction: column;
      outline: none;
    }
    /* Below the header, and at the top of a page whose header has scrolled away. */
    .en-route {
      position: sticky;
      top: var(--haut);
      z-index: 3;
      height: 4px;
      margin-bottom: -4px;
      background: linear-gradient(90deg, transparent, var(--marque), transparent) 0 0 / 50% 100% repeat-x;
      animation: en-route 1.2s linear infinite;
    }
    @keyframes en-route {
      to {
        background-position-x: 100%;
      }
    }
    .epargnant {
      padding: var(--e1) var(--droite) var(--e1) var(--gauche);
      overflow-wrap: anywhere;
    }
    /* It is one line there, below which all that stands fast has its place. */
    @media (min-width: 860px) {
      :host(.conseiller) {
        --haut: calc(env(safe-area-inset-top, 0px) + 1.5 * var(--t-petit) + 2 * var(--e1));
      }
      .epargnant {
        position: sticky;
        top: env(safe-area-inset-top, 0px);
        z-index: 4;
      }
    }
    .avis {
      position: sticky;
      top: var(--haut);
      z-index: 3;
      align-items: center;
      border-radius: 0;
    }
    .avis > span {
      flex: 1;
    }
  `,
  host: { '[class.conseiller]': 'isAgentCloneur()' },
})
export class AppComponent {
  protected readonly isPhone = Capacitor.isNativePlatform();
  private readonly app = inject(AppProvider);
  private readonly visites = inject(TagProvider);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private readonly title = inject(Title);
  private readonly lexivo = inject(LexivoProvider);
  private readonly api = inject(API_CONFIG);
  private readonly httpCancelService = inject(HttpCancelService);
  private readonly navigationService = inject(NavigationService);
  private readonly config = this.store.selectSignal(ConfigState.config);
  private readonly analytics = this.store.selectSignal(ConfigState.analytics);
  private readonly content = viewChild<ElementRef<HTMLElement>>('content');

  protected readonly start = signal<'loading' | 'ready' | 'failed'>('loading');
  protected readonly loading = this.app.loading;
  protected readonly cadre = computed((): NavigationData | undefined => this.app.page()?.snapshot.data);
  /** The page that was asked for is not there yet: a tap is heard. */
  protected readonly isEnRoute = toSignal(
    toObservable(computed(() => !!this.router.currentNavigation())).pipe(
      switchMap((isEnRoute) => (isEnRoute ? timer(ENTENDU).pipe(map(() => true)) : of(false))),
    ),
  );
  protected readonly authToken = this.store.selectSignal(AuthState.token);
  protected readonly isAgentCloneur = this.store.selectSignal(AuthState.isAgentCloneur);
  protected readonly lexivoDebug = !environment.production;
  protected readonly notice = signal<Notice | undefined>(undefined);
  /** A new version waits for the end of an order. */
  protected readonly isNoticeTue = computed(() => this.notice()?.key === NOUVELLE && this.app.isEnSaisie());
  /** The address that the last move ended at. */
  private page = '';
  private readonly dessins = new MutationObserver(() => this.direTitre());
  /** The heading that was said last. */
  private titre?: HTMLElement;

  constructor() {
    this.initializeApp();
    numeroterAdressesTapees(this.router);
    retenirDoubleClic(this.router);
    pardonnerGlissades();
    garderEnPlace();
    rendreFocus();
    garderEnVue();
    annoncerStatuts(() => (this.start() === 'ready' ? this.lexivo.translateText('ui.component.chargement') : ''));
    retrouverPages(this.router);
    oterJetons(this.router, inject(Location));
    retenirPagesAvant(this.router);
    nommerSessions(this.router, this.store);
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      // The guards have their answers, and the new page has not asked anything yet. The same page asks nothing again.
      if (event instanceof GuardsCheckEnd && event.shouldActivate && !isSamePage(event.urlAfterRedirects, this.page)) {
        this.httpCancelService.cancelPendingRequests();
      }
      if (event instanceof NavigationEnd) this.arrive(event.urlAfterRedirects, event.id > 1);
      if (event instanceof NavigationError && isScriptFailure(event.error)) this.offerReload(event.url);
    });
    const actions$ = inject(Actions).pipe(takeUntilDestroyed());
    actions$
      .pipe(ofActionDispatched(ExternalNavigation))
      .subscribe(({ url }) => this.notice.set({ key: 'ui.component.notice.external', url }));
    actions$.pipe(ofActionDispatched(ScriptNotLoaded)).subscribe(() => this.offerReload(this.router.url));

    effect(() => {
      const title = this.app.titre();
      if (this.start() !== 'ready' || !this.lexivo.langue()) return;
      document.documentElement.lang = this.lexivo.langue();
      const page = title ? this.lexivo.translateText(title) : '';
      this.title.setTitle([page, this.config()?.labelTc].filter(Boolean).join(' - '));
    });
    effect(() => {
      const config = this.config();
      const lng = this.lexivo.langue();
      if (!config) return;
      initIcons(config.tcc);
      this.visites.setEdition(config.tcc, lng);
      this.startMeasuring();
    });
    effect(() => this.visites.setCloneur(this.isAgentCloneur()));
    // The browser would offer an advisor for one saver what was typed for another.
    addEventListener('focusin', ({ target }) => {
      if (this.isAgentCloneur() && target instanceof HTMLInputElement) target.autocomplete = 'off';
    });
    if (this.isPhone) {
      const phone = import('./phone');
      this.app.lien = phone.then(({ initPhone }) => initPhone((route) => this.router.navigateByUrl(route)));
      effect(() => {
        if (this.authToken()) phone.then(({ noterLienServi }) => noterLienServi()).catch(() => undefined);
      });
      effect(() => this.checkVersion(this.config()?.appVersions));
    }
  }

  /** A page whose address holds a secret leaves it to the next one. */
  private startMeasuring() {
    if (this.config()) this.app.tag.start(this.analytics(), this.lexivo.langue());
  }

  private initializeApp() {
    this.store.dispatch([new ConfigDeviceInfoRequest(), new ConfigRequest()]).subscribe({ error: () => undefined });
    this.loadTheme().catch(() => undefined);
    this.lexivo.initiI18NOptions().then(
      (langue) => {
        this.store.dispatch(new LexivoSetLanguageAction(langue));
        this.start.set('ready');
        followVersions((takeOver) => this.notice.set({ key: NOUVELLE, update: () => this.openVersion(takeOver) }));
      },
      () => this.start.set('failed'),
    );
  }

  private checkVersion(versions?: { minimale: string; actuelle: string }) {
    if (!versions) return;
    const isObsolete = appToUpdate(environment.appVersion, versions.minimale);
    const isAncienne = appToUpdate(environment.appVersion, versions.actuelle);
    this.app.version.set(isObsolete ? 'perimee' : isAncienne ? 'ancienne' : undefined);
    if (isObsolete) this.notice.set({ key: 'ui.component.notice.obsolete', url: storeUrl(this.config()?.tcc) });
  }

  /** The page that a script was missing for opens with the reload. */
  private offerReload(url: string) {
    if (this.notice()?.key === MANQUE) return;
    const update = () => this.navigationService.restart(url);
    this.notice.set({ key: MANQUE, update });
  }

  /** The edition's colours. */
  private async loadTheme() {
    const response = await fetch(`${this.api.url}/public/theme`, {
      ...withBasicAuth(this.api.basicAuth),
      signal: AbortSignal.timeout(15_000),
    });
    if (!response.ok) return;
    const style = document.createElement('style');
    style.textContent = await response.text();
    document.head.append(style);
  }

  private arrive(url: string, isMove: boolean) {
    // Another page has its scripts: the connection is there again.
    if (!isSamePage(url, this.page) && this.notice()?.key === MANQUE) this.notice.set(undefined);
    this.page = url;
    let route = this.router.routerState.root;
    while (route.firstChild) route = route.firstChild;
    this.app.page.set(route);
    // Nothing stands before the page that was asked for any more. Those for everybody open at any time.
    const isPourTous = !route.pathFromRoot.some(({ routeConfig }) => routeConfig?.canActivate?.includes(hasSession));
    if (this.app.redirectUrl && !isPourTous && !isOnTheWay(url)) this.app.setRedirectUrl();
    this.startMeasuring();
    // Pages for everybody open without the saver's record.
    if (this.isAgentCloneur()) this.store.dispatch(new IndividuRequest()).subscribe({ error: () => undefined });
    // The login takes over what was typed before the application was there; no other page needs it.
    if (url.split('?')[0] !== '/connexion') document.getElementById('premier')?.remove();
    if (isMove) this.annoncer();
  }

  /** A screen reader goes on at the new page, and says its heading once that is drawn. */
  private annoncer() {
    const content = this.content()?.nativeElement;
    if (!content) return;
    content.focus({ preventScroll: true });
    this.titre = undefined;
    // The page that has gone was part of these: under one frame, its title stands until the next drawing.
    this.dessins.takeRecords();
    this.dessins.observe(content, { childList: true, subtree: true, characterData: true });
    afterNextRender(() => this.direTitre(), { injector: this.injector });
  }

  /** Also when a page takes the place of the button that was pressed. Who is somewhere on the page stays there. */
  private direTitre() {
    const content = this.content()?.nativeElement;
    const { activeElement, body } = document;
    if (activeElement !== body && activeElement !== content) return;
    const titre = content?.querySelector('h1');
    if (!titre?.textContent?.trim() || titre === this.titre) return;
    this.titre = titre;
    titre.tabIndex = -1;
    titre.focus({ preventScroll: true });
  }

  protected acceptNotice({ update }: Notice) {
    this.notice.set(undefined);
    update?.();
  }

  private async openVersion(takeOver: () => Promise<void>) {
    this.app.loading.set(true);
    await takeOver();
    this.app.loading.set(false);
    this.reload();
  }

  protected reload() {
    location.reload();
  }
}

/** Where the phone gets the new version of its edition. */
function storeUrl(tcc = ''): string | undefined {
  const { settings } = globalThis;
  const urls = Capacitor.getPlatform() === 'ios' ? settings?.mobileIosUrls : settings?.mobileAndroidUrls;
  return urls?.[tcc] || undefined;
}

const isSamePage = (url: string, other: string) => url.split(/[?#]/)[0] === other.split(/[?#]/)[0];

function initIcons(tcc: string) {
  for (const id of ['icon-57', 'icon-72', 'icon-114', 'icon-144', 'icon-fav']) {
    const link = document.getElementById(id);
    link?.setAttribute('href', `assets/fav/${tcc}/${link.dataset['href']}`);
  }
}
