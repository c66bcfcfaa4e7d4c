import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable, signal } from '@angular/core';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { AppSetBaseUrl } from '@app/core/app/app.actions';
import { type InfoTrafic } from '@app/core/app/app.model';
import { CaptchaService } from './captcha/captcha.service';
import { ConfigRequest, ConfigState, EnableCaptcha } from '@app/core/config';
import { AlerteAcquittableRequest } from '@app/core/alerte';
import { NewDispositifRequest } from '@app/core/dispositifs';
import { askForHome, getEarlyAnswers } from '@app/core/http/early-answers';
import { AppareilService, IndividuDevicesRequest, IndividuRequest } from '@app/core/individu';
import { OrganisationEnum, OrganisationRequest } from '@app/core/organisation';
import {
  type Authentication,
  AuthLoginSuccess,
  AuthState,
  type Credential,
  type ForgottenLogin,
  type PasswordReset,
  SecurityService,
} from '@app/core/security';
import { TemplateService } from '@app/core/template';
import { lireIdentifiant, lireVisible } from '@app/core/utils/chiffres';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { environment } from '@env';
import { API_CONFIG } from '@vek/calls';
import { deviceStorage, splitInfoTrafic } from '@vek/common';
import { LexivoProvider, LexivoState } from '@vek/texts';
import { firstValueFrom } from 'rxjs';
import { IdentityService } from '@app/core/biometrie';
import { AppProvider } from '@app/core/app/app.provider';
import { ConfigProvider } from '@app/core/config/config.provider';

/** Another site that holds the account, and opens in place of this one. */
interface AutreSite {
  url: string;
  isForbiddenMobileContext: boolean;
}

/** How long an accepted login waits for what the first page can do without. */
const PATIENCE = 3_000;

/** The session work of the login pages. */
@Injectable({ providedIn: 'root' })
export class ConnexionProvider {
  private readonly store = inject(Store);
  private readonly api = inject(API_CONFIG);
  private readonly app = inject(AppProvider);
  private readonly config = inject(ConfigProvider);
  private readonly security = inject(SecurityService);
  private readonly appareil = inject(AppareilService);
  private readonly identity = inject(IdentityService);
  private readonly captcha = inject(CaptchaService);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);
  private readonly template = inject(TemplateService);
  private readonly lexivo = inject(LexivoProvider);

  /** The login is passed from page to page here, not in the browser's history, which the next person can read. */
  login = '';
  /** Of who comes from the benefits portal. */
  private loginPortail?: string;

  readonly configuration = this.store.selectSignal(ConfigState.config);

  /** Notice about the service; null when there is none. */
  readonly infoTrafic = signal<InfoTrafic | null | undefined>(undefined);

  /** Never fails: without the notice, the login goes on. */
  async loadInfoTrafic(): Promise<void> {
    const page = await firstValueFrom(this.template.loadExternalContent('info_trafic')).catch(() => '');
    const info = splitInfoTrafic(page);
    this.infoTrafic.set(info.title && info.body ? info : null);
  }

  /** What a page that was left open for days still says of its first one. */
  renouveler() {
    void this.loadInfoTrafic();
    this.store.dispatch(new ConfigRequest(true)).subscribe({ error: () => undefined });
  }

  /** The back end decides whether a login can do without a captcha. */
  enableCaptcha(enabled: boolean) {
    this.store.dispatch(new EnableCaptcha(enabled));
  }

  // Logins

  /** Logs a saver in, or an advisor who acts for the saver `loginCloneur`. Fails with the back end's status. */
  async authenticate(credential: Credential, loginCloneur?: string): Promise<Authentication> {
    const captcha = await this.captcha.execute();
    const sent = { ...credential, captcha, uuid: this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid };
    return firstValueFrom(
      loginCloneur ? this.security.login(sent, loginCloneur) : this.security.loginVirtualKeyboard(sent),
    );
  }

  /** Absent where nobody knows: the back end counts, and blocks by itself. */
  authenticateFails(login: string) {
    return firstValueFrom(optionnel(this.security.authenticateFails(login)));
  }

  async getBenifyLogin(token: string) {
    this.loginPortail = await firstValueFrom(optionnel(this.security.getBenifyLogin(token)));
    return this.loginPortail;
  }

  /** From the accepted login to the first page, or to what stands in its way. */
  async land(authentication: Authentication, login: string): Promise<void> {
    this.app.oublierEchec();
    const site = await this.settle(authentication, login);
    this.login = '';
    this.app.loading.set(false);
    if (site) await this.leaveFor(site);
  }

  /** Whom to call about the account of a saver who is recorded as deceased. */
  async tellDeceased() {
    const { DeceasedDialogComponent } = await import('./password/deceased-dialog.component');
    await this.dialogs.open(DeceasedDialogComponent);
  }

  /** The account's own site opens in place of this one, where no session stays. */
  private async leaveFor(site: AutreSite) {
    const { MultisiteDialogComponent } = await import('./password/multisite-dialog.component');
    await this.dialogs.open(MultisiteDialogComponent, { data: site });
    sessionStorage.clear();
    if (Capacitor.isNativePlatform()) this.app.navigateExternal(site.url);
    else location.assign(site.url);
  }

  private async settle(authentication: Authentication, login: string): Promise<AutreSite | undefined> {
    const { domain, agentCloneur, unsupportedApp = false } = authentication;
    if (!agentCloneur) await this.rememberLogin(login);

    if (domain && !agentCloneur && !this.config.hasHost(domain)) {
      const url = this.siteOf(domain);
      if (!Capacitor.isNativePlatform() || unsupportedApp) {
        return { url, isForbiddenMobileContext: Capacitor.isNativePlatform() && unsupportedApp };
      }
      await this.moveTo(url);
    }
    const isVenuDAilleurs = login === this.loginPortail;
    await this.dispatch(new AuthLoginSuccess({ ...authentication, isVenuDAilleurs }));
    await this.prepare();
    // A session that has ended meanwhile is led to the login already.
    if (this.app.isAuthenticated) {
      await this.goOn();
      this.appareil.check();
    }
    return undefined;
  }

  /** The scripts and texts of the first page come while the saver types the password. */
  loadHome() {
    // eslint-disable-next-line house/arrows -- Nothing else is asked of another feature.
    import('@app/dashboard/dashboard.routes').catch(() => undefined);
    this.lexivo.loadNamespaces(['dashboard', 'suivi', 'quor-core:operations'], () => undefined);
  }

  /** The first page stands at once: what needs nothing but the session is asked for together. */
  private async prepare() {
    const dispensables = [
      this.attempt(new IndividuDevicesRequest()),
      this.attempt(new OrganisationRequest(OrganisationEnum.ACTIVATION_RECONNAISSANCE_TERMINAUX_ZARV)),
    ];
    // The services take over what is asked for here: the home need not wait for them.
    const [token, config] = [this.store.selectSnapshot(AuthState.token), this.configuration()];
    if (token && config && this.app.pageDemandee === '/dashboard') askForHome(token, config, this.api.url);
    dispensables.push(this.attempt(new NewDispositifRequest()));
    const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE));
    await Promise.all([
      this.attempt(new IndividuRequest()),
      this.attempt(new AlerteAcquittableRequest()),
      Promise.race([Promise.all(dispensables), patience]),
    ]);
  }

  /** Opens the page that the saver asked for before the login. What is missing there, its guards load or say. */
  async goOn() {
    await this.router.navigateByUrl(this.app.pageDemandee);
    // Who is held by another page first finds the home as it is afterwards.
    if (this.router.url !== '/dashboard') getEarlyAnswers()?.clear();
  }

  /** Only sites that the configuration knows may hold an account. */
  private siteOf(domain: string): string {
    if (domain === 'localhost' && !environment.production) return 'http://localhost';
    if (!this.configuration()?.sisterHosts.includes(domain)) throw new Error('The account is held by an unknown site');
    return `https://${domain}`;
  }

  async moveTo(url: string) {
    await this.dispatch(new AppSetBaseUrl(url));
    await this.dispatch(new ConfigRequest());
  }

  // The identifier that a phone remembers

  async getStorageLogin(): Promise<string> {
    if (Capacitor.isNativePlatform()) return (await deviceStorage.get('login')) ?? '';
    await deviceStorage.remove('login');
    return '';
  }

  private async rememberLogin(login: string) {
    if (!Capacitor.isNativePlatform() || (await this.getStorageLogin()) === login) return;
    // The fingerprint was somebody else's, who is asked about it again at the next login: it goes without a word.
    if (this.identity.titulaire() !== undefined) await this.identity.logout().catch(() => undefined);
    await deviceStorage.set('login', login);
  }

  // Lost identifiers and passwords

  async forgetLogin(userMail: string) {
    const captcha = await this.captcha.execute();
    const request = {
      userMail: lireVisible(userMail).trim(),
      captcha,
      urlSite: '#/connexion/login-recovery',
      langSite: this.languageCode,
    };
    await firstValueFrom(this.security.forgetLogin(request)).catch(passerRefus);
  }

  async getForgottenLogin(person: ForgottenLogin) {
    const captcha = await this.captcha.execute();
    const { nom, prenom, codePostal } = person;
    return firstValueFrom(
      this.security.getForgottenLogin({
        ...person,
        nom: lireVisible(nom).trim(),
        prenom: lireVisible(prenom).trim(),
        codePostal: lireIdentifiant(codePostal),
        captcha,
      }),
    );
  }

  async resetForgottenPwd(login: string) {
    const captcha = await this.captcha.execute();
    const request = { login, captcha, codeLangue: this.languageCode || 'fr' };
    return firstValueFrom(this.security.resetForgottenPassword(request)).catch(passerRefus);
  }

  /** The token with which a letter is ordered. */
  async getForgottenPwd(login: string, codePostal: string) {
    const identification = { login, codePostal: lireIdentifiant(codePostal), telPortable: '' };
    const { token } = await firstValueFrom(this.security.getForgottenPassword(identification));
    return token;
  }

  sendForgottenPwdByPost(token: string) {
    return this.security.sendForgottenPasswordByPost({ token });
  }

  /** Fails once the mailed link has expired. */
  checkResetToken(token: string) {
    return firstValueFrom(this.security.getReinitTokenForPwd(token));
  }

  async changerMotDePasse(reset: PasswordReset) {
    const captcha = await this.captcha.execute();
    await firstValueFrom(this.security.changerMotDePasseToken({ ...reset, captcha }));
  }

  private get languageCode() {
    return this.store.selectSnapshot(LexivoState.languageCode);
  }

  /** A request that fails now does not hold up an accepted login: the pages ask again. */
  private attempt(action: object) {
    return this.dispatch(action).catch(() => undefined);
  }

  private dispatch(action: object) {
    return firstValueFrom(this.store.dispatch(action));
  }
}

/** Who is refused is led on as everybody is, and learns nothing; only a service that does not answer stops here. */
function passerRefus(failure: HttpErrorResponse): Record<string, never> {
  if (failure.status >= 400 && failure.status < 500) return {};
  throw failure;
}
