import { computed, inject, Injectable, signal } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { LexivoProvider } from '@vek/texts';
import { mergeMap, type Observable } from 'rxjs';
import { ToastService } from '../app/toast.service';
import { ConfigState } from '../config';
import { AuthState } from '../security/auth.state';
import { SecurityService } from '../security/security.service';
import { BrowserAuthService } from './browser-auth.service';
import { type Vault, type VaultSession } from './identity.model';

const PLUGIN = 'BiometricVault';

/** The one user of the vault that biometrics open. */
@Injectable({ providedIn: 'root' })
export class IdentityService {
  private readonly lexivo = inject(LexivoProvider);
  private readonly store = inject(Store);
  private readonly security = inject(SecurityService);
  private readonly toast = inject(ToastService);
  private readonly session = this.store.selectSignal(AuthState.authentication);
  private readonly vault: Vault = Capacitor.isPluginAvailable(PLUGIN)
    ? registerPlugin<Vault>(PLUGIN)
    : new BrowserAuthService();
  private readonly configured = this.vault.configure({ lockAfterBackgrounded: 5000, hideScreenOnBackground: true });

  /** Ends once the vault can be used. */
  ready(): Promise<void> {
    return this.configured;
  }

  /** Whose session the vault keeps, as it was last heard: empty where nobody knows, undefined where it keeps none. */
  readonly titulaire = signal<string | undefined>(undefined);
  /** It is that of the saver who is logged in: whom another site has sent may find somebody else's. */
  readonly isSessionStored = computed(() => !!this.titulaire() && this.titulaire() === this.session()?.login);
  /** What the device has, once it was asked: text keys tell a face from all else. */
  readonly type = signal<'touchid' | 'faceid' | 'none' | undefined>(undefined);

  /** Keeps the session; fails where the device has no vault. */
  async login(session: VaultSession): Promise<void> {
    await this.vault.store(session);
    // The next login begins with that name.
    await deviceStorage.set('login', session.username);
    this.titulaire.set(session.username);
  }

  /** Removes the kept session. */
  async logout(): Promise<void> {
    await this.vault.clear();
    this.titulaire.set(undefined);
  }

  /** Keeps a token for the saver who is logged in, with which biometrics open a session, and says so. */
  garder(): Observable<unknown> {
    const username = this.session()!.login;
    return this.security.getBioToken(this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid).pipe(
      mergeMap(({ token }) => this.login({ username, token })),
      mergeMap(() => this.dire('saved')),
    );
  }

  /** Removes it, and says so: the saver wants no more of it, or the back end has refused it, and a new one has to be asked for. */
  async oublier(raison: 'deleted' | 'renew' = 'deleted') {
    await this.logout();
    await this.dire(raison);
  }

  private async dire(suite: 'saved' | 'deleted' | 'renew') {
    const opts = { duration: suite === 'renew' ? 5000 : 3000 };
    this.toast.dire({ message: `default#ui.token.${await this.getBiometricType()}.${suite}`, opts });
  }

  lockOut(): Promise<void> {
    return this.vault.lock();
  }

  /** Asks for the device's biometrics. Fails when they are refused, or for any other reason of the phone. */
  unlock(): Promise<void> {
    return this.vault.unlock({
      title: this.text('title') ?? 'Authentification',
      description:
        this.text('description') ?? "Merci d'utiliser le capteur biométrique afin de vérifier votre identité",
    });
  }

  async isLocked(): Promise<boolean> {
    return (await this.vault.isLocked()).value;
  }

  async hasStoredSession(): Promise<boolean> {
    const { value } = await this.vault.hasSession();
    this.titulaire.set(value ? ((await deviceStorage.get('login')) ?? '') : undefined);
    return this.isSessionStored();
  }

  async restoreSession(): Promise<VaultSession | undefined> {
    const { username, token } = await this.vault.getSession();
    return username && token ? { username, token } : undefined;
  }

  /** All else, such as the "Fingerprint" of other phones, counts as a finger. */
  async getBiometricType() {
    const type = (await this.vault.getBiometricType()).type.toLowerCase();
    const connu = type === 'none' ? 'none' : type.includes('face') ? 'faceid' : 'touchid';
    this.type.set(connu);
    return connu;
  }

  async isBiometricsAvailable(): Promise<boolean> {
    return (await this.getBiometricType()) !== 'none';
  }

  private text(key: string) {
    return this.lexivo.loadKey('default', `connexion.bio.${key}`) as string | undefined;
  }
}
