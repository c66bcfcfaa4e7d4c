import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { IdentityService } from '@app/core/biometrie';
import { ConfigState } from '@app/core/config';
import { Flux } from '@app/core/flux';
import {
  AppareilService,
  type Individu,
  IndividuDevicesRequest,
  IndividuDevicesState,
  IndividuRequest,
  IndividuState,
} from '@app/core/individu';
import { OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { AuthState, hasDroit } from '@app/core/security';
import { Store } from '@ngxs/store';
import { catchError, firstValueFrom, from, of, timeout } from 'rxjs';
import { type EtapeOnboarding, getEtapes, getSujet } from './etapes';
import { AppProvider } from '@app/core/app/app.provider';

const { ACTIVATION_RECONNAISSANCE_TERMINAUX_ZARV: RECONNAISSANCE } = OrganisationEnum;

const IGNORE_DEVICE = 'ignoreDevice';

/** No page waits longer to know whether the device is to be asked about. */
const PATIENCE = 3_000;

/** Steps that an advisor does together with the saver, who reads out the code. */
const AVEC_CONSEILLER: readonly EtapeOnboarding[] = ['email', 'mobile'];

/** Steps that open on request as well. */
const SUR_DEMANDE: readonly EtapeOnboarding[] = ['email', 'mobile', 'devices'];

/** The first use of a saver: what is left to do, and where it leads. */
@Injectable({ providedIn: 'root' })
export class OnboardingProvider {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly app = inject(AppProvider);
  private readonly appareil = inject(AppareilService);
  private readonly identity = inject(IdentityService);
  /** For this login. What comes up once the account was open is no first use. */
  private readonly flux = new Flux<{ terminee: boolean; reportees: EtapeOnboarding[] }>('accueil', {
    terminee: false,
    reportees: false,
  });

  /** The record with the address or number that the saver goes back to correct. */
  aCorriger?: Individu['individuProfilDto'];

  /** Whether a first use holds the saver who opens a page. */
  async isOnboarding(): Promise<boolean> {
    if (this.flux.reponses().terminee) return false;
    await this.load();
    const isPending = this.etapes.length > 0;
    // A session that has ended meanwhile settles nothing for the next one.
    if (!isPending && this.store.selectSnapshot(IndividuState.individu)) this.terminer();
    return isPending;
  }

  /** Nothing holds the saver any more in this login. */
  terminer() {
    this.flux.repondre({ terminee: true });
  }

  /** Steps that the saver still has to do. */
  get etapes(): EtapeOnboarding[] {
    const individu = this.store.selectSnapshot(IndividuState.individu);
    const { terminee, reportees = [] } = this.flux.reponses();
    if (!individu || terminee) return [];
    return getEtapes({
      individu,
      reportees,
      isPwdSecure: this.isPwdSecure,
      appareil: this.appareil.courant,
      demandeConfiance: this.isReconnaissanceActive && !this.isDevicePutOff,
      demandeBiometrie:
        this.store.selectSnapshot(ConfigState.touchId) &&
        ![undefined, 'none'].includes(this.identity.type()) &&
        !this.identity.isSessionStored(),
    }).filter((etape) => this.isPermise(etape));
  }

  /** The page of a step opens when its turn has come, or on request. */
  async canOpen(etape: EtapeOnboarding, isOnRequest: boolean): Promise<boolean> {
    await this.load();
    const [first] = this.etapes;
    if (!isOnRequest || !this.isOffered(etape) || first === 'cgu' || first === 'password') return etape === first;
    // The code of an address or a number can be given with it.
    const reportees = this.flux.reponses().reportees?.filter((reportee) => reportee !== etape);
    this.flux.repondre({ terminee: false, reportees });
    return true;
  }

  /** The step whose turn it is, or the page that was asked for before. */
  get suite(): string {
    const [etape] = this.etapes;
    if (!etape) return this.app.pageDemandee;
    return etape === 'password' ? `/accueil/password?contexte=${this.contexte}` : `/accueil/${etape}`;
  }

  get contexte() {
    return this.isPwdSecure ? 'MDP_PROVISOIRE' : 'MDP_A_SECURISER';
  }

  /**
   * A step that the back end has accepted is not asked again in this login. Fails when the saver's record, which names
   * the next one, can't be loaded.
   */
  async finir(etape: EtapeOnboarding): Promise<void> {
    if (!this.etapes.includes(etape)) return;
    await this.actualiser();
    if (this.etapes.includes(etape)) this.reporter(etape);
  }

  async actualiser(): Promise<void> {
    await firstValueFrom(this.store.dispatch(new IndividuRequest(true)), { defaultValue: undefined });
  }

  /** Leaves a step for another login. */
  reporter(etape: EtapeOnboarding) {
    this.flux.repondre({ reportees: [...(this.flux.reponses().reportees ?? []), getSujet(etape)] });
  }

  /** The saver does not want to be asked about this device again in this tab. */
  ignoreDevice() {
    sessionStorage.setItem(IGNORE_DEVICE, this.uuid ?? '');
  }

  continuer(): Promise<boolean> {
    this.aCorriger = undefined;
    return this.router.navigateByUrl(this.suite, { replaceUrl: true });
  }

  /** Loads the settings and devices that `getEtapes` reads. Whatever fails, the phone's vault too, asks nothing of the saver. */
  private async load(): Promise<void> {
    if (this.isAgentCloneur) return;
    const requests: object[] = [new OrganisationRequest(RECONNAISSANCE)];
    if (!this.store.selectSnapshot(IndividuDevicesState.devices)) requests.push(new IndividuDevicesRequest());
    const questions = [this.store.dispatch(requests), from(this.loadBiometrie())].map((question$) =>
      question$.pipe(
        timeout(PATIENCE),
        catchError(() => of(undefined)),
      ),
    );
    await Promise.all(questions.map((question$) => firstValueFrom(question$, { defaultValue: undefined })));
  }

  /** A reload has forgotten what the login page knew of the phone. */
  private async loadBiometrie() {
    if (!Capacitor.isNativePlatform() || this.identity.type()) return;
    await this.identity.ready();
    await this.identity.hasStoredSession();
    await this.identity.getBiometricType();
  }

  /** The terms, the password and the device are not an advisor's to settle. */
  private isPermise(etape: EtapeOnboarding) {
    if (!this.isAgentCloneur) return true;
    const session = this.store.selectSnapshot(AuthState.authentication);
    return AVEC_CONSEILLER.includes(getSujet(etape)) && hasDroit(session, 'individuEmail.modifier');
  }

  private isOffered(etape: EtapeOnboarding) {
    return this.isPermise(etape) && SUR_DEMANDE.includes(etape) && (etape !== 'devices' || !!this.appareil.courant);
  }

  get isAgentCloneur() {
    return this.store.selectSnapshot(AuthState.isAgentCloneur);
  }
  private get isPwdSecure() {
    return this.store.selectSnapshot(AuthState.authentication)?.isPwdSecure !== false;
  }
  private get uuid() {
    return this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid;
  }
  private get isDevicePutOff() {
    return sessionStorage.getItem(IGNORE_DEVICE) === this.uuid;
  }
  private get isReconnaissanceActive() {
    const { valeur = '' } = this.store.selectSnapshot(OrganisationState.getParamOrga(RECONNAISSANCE)) ?? {};
    return valeur !== '' && valeur !== 'N';
  }
}
