import { provideHttpClient, withInterceptors, withXhr } from '@angular/common/http';
import {
  type ApplicationConfig,
  ErrorHandler,
  inject,
  Injectable,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import { REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import {
  type ActivatedRouteSnapshot,
  BaseRouteReuseStrategy,
  provideRouter,
  RouteReuseStrategy,
  withHashLocation,
  withInMemoryScrolling,
  withRouterConfig,
} from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { environment } from '@env';
import { provideStore, Store, withNgxsPlugin } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, type ApiConfig } from '@vek/calls';
import { routes } from './app.routes';
import { ActualitesState } from './core/aide';
import { AlerteState } from './core/alerte';
import { AppState } from './core/app/app.state';
import { GlobalErrorHandler } from './core/app/global-error-handler';
import { TabStorage } from './core/app/tab-storage';
import { suivreTraduction } from './core/app/traduction';
import { ConfigState } from './core/config';
import { DemandesState } from './core/demandes';
import { DispositifsState } from './core/dispositifs';
import { EntrepriseState } from './core/entreprise';
import { SalarieState } from './core/entreprise/salaries.state';
import { FluxState } from './core/flux';
import { interceptors } from './core/http/interceptors';
import { IndividuDevicesState, IndividuState } from './core/individu';
import { JuridiqueState } from './core/juridique';
import { OrganisationState } from './core/organisation';
import { PaysState } from './core/parametre/pays.state';
import { AuthState } from './core/security/auth.state';
import { SessionService } from './core/security/session.service';

/** A login may move to another site. */
@Injectable()
class BackEnd implements ApiConfig {
  private readonly store = inject(Store);
  readonly web = !Capacitor.isNativePlatform();
  readonly basicAuth = environment.basicAuth;

  get url() {
    return this.store.selectSnapshot(AppState.baseUrl) || environment.backEndApiURI;
  }
}

/**
 * A page that opens for another plan, or another letter, is a new one: nothing of the former stays in it. Where what follows
 * `?` says which, its route has `runGuardsAndResolvers: 'paramsOrQueryParamsChange'`.
 */
@Injectable()
class PagesNeuves extends BaseRouteReuseStrategy {
  override shouldReuseRoute(ouverte: ActivatedRouteSnapshot, avant: ActivatedRouteSnapshot) {
    const isParQuery = ouverte.routeConfig?.runGuardsAndResolvers === 'paramsOrQueryParamsChange';
    const lire = ({ params, queryParams }: ActivatedRouteSnapshot) => ({ ...params, ...(isParQuery && queryParams) });
    const [ici, la] = [lire(ouverte), lire(avant)];
    const isMeme = Object.keys({ ...ici, ...la }).every((nom) => ici[nom] === la[nom]);
    return isMeme && super.shouldReuseRoute(ouverte, avant);
  }
}

export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: GlobalErrorHandler },
    // Without its last field a page would lose the field's styles, and the browser would work out all others anew.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    // XHR reports the progress of uploads, `fetch` does not.
    provideHttpClient(withXhr(), withInterceptors(interceptors)),
    { provide: API_CONFIG, useClass: BackEnd },
    provideStore(
      // State that several features read.
      [
        LexivoState,
        AppState,
        ConfigState,
        AuthState,
        IndividuState,
        IndividuDevicesState,
        ActualitesState,
        AlerteState,
        EntrepriseState,
        OrganisationState,
        DispositifsState,
        SalarieState,
        DemandesState,
        JuridiqueState,
        PaysState,
        FluxState,
      ],
      { developmentMode: !environment.production, compatibility: { strictContentSecurityPolicy: true } },
      withNgxsPlugin(TabStorage),
    ),
    provideAppInitializer(suivreTraduction),
    provideAppInitializer(() => inject(SessionService).resume()),
    { provide: RouteReuseStrategy, useClass: PagesNeuves },
    provideRouter(
      routes,
      withHashLocation(),
      withInMemoryScrolling({ scrollPositionRestoration: 'enabled', anchorScrolling: 'enabled' }),
      // A move that a guard refuses leaves the browser's history as it was.
      withRouterConfig({ onSameUrlNavigation: 'reload', canceledNavigationResolution: 'computed' }),
    ),
  ],
};
