import { inject, Injectable } from '@angular/core';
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
  isSessionStored = false;

  /** Keeps the session; fails where the device has no vault. */
  async login(session: VaultSession): Promise<void> {
    await this.vault.store(session);
    this.isSessionStored = true;
  }

  /** Removes the kept session. */
  async logout(): Promise<void> {
    await this.vault.clear();
    this.isSessionStored = false;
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
    this.isSessionStored = (await this.vault.hasSession()).value;
    return this.isSessionStored;
  }

  async restoreSession(): Promise<VaultSession | undefined> {
    const { username, token } = await this.vault.getSession();
    return username && token ? { username, token } : undefined;
  }

  /** Text keys tell a face from all else, such as the "Fingerprint" of other phones. */
  async getBiometricType(): Promise<'touchid' | 'faceid' | 'none'> {
    const type = (await this.vault.getBiometricType()).type.toLowerCase();
    if (type === 'none') return 'none';
    return type.includes('face') ? 'faceid' : 'touchid';
  }

  async isBiometricsAvailable(): Promise<boolean> {
    return (await this.getBiometricType()) !== 'none';
  }

  private text(key: string) {
    return this.lexivo.loadKey('default', `connexion.bio.${key}`) as string | undefined;
  }
}
