import { inject, Injectable, signal } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { LexivoProvider } from '@vek/texts';
import { BrowserAuthService } from './browser-auth.service';
import { type Vault, type VaultSession } from './identity.model';

const PLUGIN = 'BiometricVault';

/** The one user of the vault that biometrics open. */
@Injectable({ providedIn: 'root' })
export class IdentityService {
  private readonly lexivo = inject(LexivoProvider);
  private readonly vault: Vault = Capacitor.isPluginAvailable(PLUGIN)
    ? registerPlugin<Vault>(PLUGIN)
    : new BrowserAuthService();
  private readonly configured = this.vault.configure({ lockAfterBackgrounded: 5000, hideScreenOnBackground: true });

  /** Ends once the vault can be used. */
  ready(): Promise<void> {
    return this.configured;
  }

  /** What was last heard of the vault: false until it has answered. */
  readonly isSessionStored = signal(false);
  /** What the device has, once it was asked: text keys tell a face from all else. */
  readonly type = signal<'touchid' | 'faceid' | 'none' | undefined>(undefined);

  /** Keeps the session; fails where the device has no vault. */
  async login(session: VaultSession): Promise<void> {
    await this.vault.store(session);
    this.isSessionStored.set(true);
  }

  /** Removes the kept session. */
  async logout(): Promise<void> {
    await this.vault.clear();
    this.isSessionStored.set(false);
  }

  lockOut(): Promise<void> {
    return this.vault.lock();
  }

  /** Asks for the device's biometrics. Fails with a `VaultRefusal` as `code` when they are refused. */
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
    this.isSessionStored.set((await this.vault.hasSession()).value);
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
