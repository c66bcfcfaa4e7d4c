import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { type NavigationExtras, type Params, Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { environment } from '@env';
import { deviceStorage, splitInfoTrafic, validateToken } from '@vek/common';
import { LEXIVO_PROVIDER, LexivoSetLanguageAction, LexivoState } from '@vek/comp';
import { API_CONFIG, type DeviceUpdate, HttpCancelService, ResourceService } from '@vek/services';
import { Store } from '@ngxs/store';
import { filter, firstValueFrom, map, type Observable, ReplaySubject, shareReplay, switchMap } from 'rxjs';
import {
  AppClearHistory,
  AppIsLoading,
  AppPopHistory,
  AppPushHistory,
  AppSetBaseUrl,
  AppSetRedirectUrl,
  AppShowSnackBar,
  AppUpdateBiometrics,
} from './app.actions';
import { type InfoTrafic, type NavigationData, type SnackBar } from './app.model';
import { AppState } from './app.state';
import {
  type PageTag,
  SetTag,
  SetTagCloneurInfo,
  SetTagDispositifInfo,
  SetTagLangNameSite,
  TagService,
  TagState,
  type TcVars,
} from '../atinternet';
import { AlerteState } from '../alerte';
import { ConfigState } from '../config';
import { EntrepriseState, GetEntrepriseRequest } from '../entreprise';
import {
  type Individu,
  IndividuDevicesState,
  IndividuDeviceUpdateRequest,
  IndividuRequest,
  IndividuState,
} from '../individu';
import { isActif, OrganisationEnum, OrganisationRequest, OrganisationState } from '../organisation';
import { getBrowserVersion } from '../utils/platform';
import { NavigationService } from '../navigation/navigation.service';
import { AuthLoginSsoRequest, AuthState } from '../security';
import { TemplateService } from '../template';

/** What every screen needs and no business domain owns. */
@Injectable()
export class AppProviderImpl {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly api = inject(API_CONFIG);
  private readonly lexivo = inject(LEXIVO_PROVIDER);
  private readonly navigationService = inject(NavigationService);
  private readonly templateService = inject(TemplateService);
  private readonly resourceService = inject(ResourceService);
  readonly httpCancelService = inject(HttpCancelService);
  readonly tag = inject(TagService);

  private readonly navigationData$ = new ReplaySubject<NavigationData>(1);
  private infoTrafic$?: Observable<InfoTrafic>;

  constructor() {
    // A step back never shows a login page to a saver who is logged in, nor the middle of a login to anybody.
    this.location.subscribe(() => {
      if (!this.currentUrl.startsWith('/connexion')) return;
      this.router.navigateByUrl(this.isAuthenticated ? '/dashboard' : '/connexion');
    });
  }

  // Navigation and history

  navigate(commands: unknown[], queryParams?: Params | null, extras?: NavigationExtras): Promise<boolean> {
    return this.router.navigate(commands, { ...extras, queryParams });
  }

  navigateExternal(url: string) {
    this.navigationService.navigateExternal(url);
  }

  /** Returns to the page that the saver came from. */
  back() {
    if (this.previousUrl) this.router.navigateByUrl(this.previousUrl);
    else this.navigationService.back();
  }

  get currentUrl() {
    return this.navigationService.currentUrl;
  }
  get previousUrl() {
    return this.store.selectSnapshot(AppState.previousUrl);
  }
  get history() {
    return this.store.selectSnapshot(AppState.history);
  }
  pushState(url: string) {
    this.store.dispatch(new AppPushHistory(url));
  }
  popState() {
    this.store.dispatch(new AppPopHistory());
  }
  clearHistory() {
    this.store.dispatch(new AppClearHistory());
  }
  get redirectUrl() {
    return this.store.selectSnapshot(AppState.redirectUrl);
  }
  setRedirectUrl(url?: string) {
    return this.store.dispatch(new AppSetRedirectUrl(url));
  }

  // Page frame

  setNavigationData(data: NavigationData) {
    this.navigationData$.next(data);
  }
  getNavigationData(): Observable<NavigationData> {
    return this.navigationData$.asObservable();
  }

  // Back end, waits and messages

  get url() {
    return this.api.url;
  }
  setBaseUrl(url: string) {
    return this.store.dispatch(new AppSetBaseUrl(url));
  }
  setLoading(flag: boolean) {
    return this.store.dispatch(new AppIsLoading(flag));
  }
  readonly loading = this.store.select(AppState.loading);
  isLoading() {
    return this.loading;
  }
  showSnackBar(payload: SnackBar) {
    this.store.dispatch(new AppShowSnackBar(payload));
  }

  // Measuring

  setTc_vars(page: PageTag) {
    this.store.dispatch(new SetTag(page));
  }
  get tc_vars() {
    return this.store.selectSnapshot(TagState.tc_vars);
  }
  setTagDispositifInfo(group: string) {
    this.store.dispatch(new SetTagDispositifInfo(group));
  }
  setTagLangNameSite(vars: TcVars) {
    this.store.dispatch(new SetTagLangNameSite(vars));
  }
  setTagCloneurInfo(isCloneur: boolean) {
    this.store.dispatch(new SetTagCloneurInfo(isCloneur));
  }

  // Content

  /** A page of the content system as it is written: it is shown through the template service. */
  loadExternalContent(name: string) {
    return this.templateService.loadExternalContent(name);
  }
  getBlobResource(url: string) {
    return this.resourceService.getBlobResource(url);
  }

  /** The notice about the state of the service; ends without a value when there is none. */
  getInfoTrafic(clearCache = false): Observable<InfoTrafic> {
    if (!this.infoTrafic$ || clearCache) {
      this.infoTrafic$ = this.loadExternalContent('info_trafic').pipe(
        map(splitInfoTrafic),
        filter(({ title, body }) => !!title && !!body),
        shareReplay(1),
      );
    }
    return this.infoTrafic$;
  }
  getAppToUpdateInfo(): Observable<InfoTrafic> {
    const text = (part: string) => `ui.component.trafic_info.app_update.${part}`;
    return this.store.select(AppState.appToUpdate).pipe(
      filter(Boolean),
      map(() => ({ title: text('title'), body: text('body'), key: true })),
    );
  }
  getAppObsolete() {
    return this.store.select(AppState.appObsolete);
  }

  // Language, environment, platform

  get activeLng() {
    return this.store.selectSnapshot(LexivoState.activeLng);
  }

  /** Starts the texts in the language of this device. */
  async initLexivo(): Promise<true> {
    const lng = await this.lexivo.initiI18NOptions();
    await firstValueFrom(this.store.dispatch(new LexivoSetLanguageAction(lng)));
    return true;
  }

  get environment() {
    return this.store.selectSnapshot(ConfigState.environment);
  }
  readonly platform = Capacitor.getPlatform();
  /** True in the phone app. */
  readonly isPlatformSmartphone = Capacitor.isNativePlatform();

  // Session

  get isAuthenticated() {
    return (
      !!this.store.selectSnapshot(AuthState.authentication) && validateToken(this.store.selectSnapshot(AuthState.token))
    );
  }
  getAuthToken() {
    return this.store.select(AuthState.token);
  }
  get agentCloneur() {
    return this.store.selectSnapshot(AuthState.isAgentCloneur);
  }
  setAuthTokenForSsoAccess(access: { authToken: string; loginClone?: string }) {
    return this.store.dispatch(new AuthLoginSsoRequest(access));
  }

  // Saver

  get individu(): Individu | undefined {
    return this.store.selectSnapshot(IndividuState.individu);
  }
  /** The saver record, loaded where it is missing. */
  getIndividu(): Observable<Individu> {
    return this.store.dispatch(new IndividuRequest()).pipe(
      switchMap(() => this.store.select(IndividuState.individu)),
      filter((individu) => individu !== undefined),
    );
  }

  readonly isMono83 = this.store.select(IndividuState.isMono83);
  get estIndividuSalarieRentier() {
    return this.store.selectSnapshot(IndividuState.isSalarieRentier);
  }

  /** An employer, loaded where it is missing. */
  getEntreprise(idEntreprise: string) {
    return this.store.dispatch(new GetEntrepriseRequest(idEntreprise)).pipe(
      switchMap(() => this.store.select(EntrepriseState.getEntreprise(idEntreprise))),
      filter((entreprise) => entreprise !== undefined),
    );
  }

  // Features that the account keeper or the employer opens. They fail when that can't be known.

  /** Annuity requests on retirement plans. */
  getActivationRentePer() {
    return this.getActivationPer(OrganisationEnum.ACTIVATION_RENTE_PER);
  }
  /** Transfers into retirement plans. */
  getActivationDemandeTransfertPer() {
    return this.getActivationPer(OrganisationEnum.ACTIVATION_TRANSFERT_PER);
  }
  getActivationSimulator(): Observable<boolean> {
    return this.getIndividu().pipe(
      switchMap(({ idEntreprise }) => this.getEntreprise(idEntreprise)),
      map(({ habilitationEntreprise }) => !!habilitationEntreprise.flagSimulateurBri),
    );
  }
  private getActivationPer(code: OrganisationEnum): Observable<boolean> {
    return this.store.dispatch(new OrganisationRequest(code)).pipe(
      switchMap(() => this.getIndividu()),
      map(({ estIndividuPER }) => {
        const parametre = this.store.selectSnapshot(OrganisationState.getParamOrga(code));
        return estIndividuPER === true && isActif(parametre);
      }),
    );
  }

  getAlerteSmbUnread(): Observable<boolean> {
    return this.store.select(AlerteState.smbNonLu).pipe(map((alertes) => alertes.length > 0));
  }

  // Device

  get currentDevice() {
    const uuid = this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid;
    return this.store.selectSnapshot(IndividuDevicesState.devices)?.find((device) => device.uuid === uuid);
  }
  get isReconnaissanceTerminauxActivated() {
    const code = OrganisationEnum.ACTIVATION_RECONNAISSANCE_TERMINAUX_ZARV;
    return isActif(this.store.selectSnapshot(OrganisationState.getParamOrga(code)));
  }

  /** Keeps the back end's record of this device in step with it: another identifier, another browser version. */
  async checkDevice() {
    const device = this.currentDevice;
    if (!device) return;
    const { id, uuid, navigateurVersion } = device;
    const oldUuid = await deviceStorage.get('uuid');
    const update: DeviceUpdate = { id };
    if (oldUuid && oldUuid !== uuid) Object.assign(update, { oldUuid, uuid });
    else await deviceStorage.set('uuid', uuid);
    if (environment.name === 'web' && navigateurVersion !== getBrowserVersion()) {
      update.navigateurVersion = getBrowserVersion();
    }
    if (Object.keys(update).length > 1) {
      this.store.dispatch(new IndividuDeviceUpdateRequest(update)).subscribe({ error: () => undefined });
    }
  }

  // Biometrics

  /** The saver's choice for this device; absent while never asked. */
  get isBiometricsEnabled() {
    return this.currentDevice?.biometrics;
  }

  get isBiometricsAvailable() {
    return this.store.selectSnapshot(AppState.isBiometricsAvailable);
  }
  get biometricTypeInUse() {
    return this.store.selectSnapshot(AppState.biometricTypeInUse);
  }
  get hasStoredSession() {
    return this.store.selectSnapshot(AppState.hasStoredSession);
  }
  get isTouchIdEnabled() {
    return this.store.selectSnapshot(ConfigState.touchId);
  }
  setBiometricsAvailable(available: boolean, biometricType: string, hasStoredSession: boolean) {
    return this.store.dispatch(new AppUpdateBiometrics({ available, biometricType, hasStoredSession }));
  }
}
