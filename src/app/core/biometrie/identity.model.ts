/** A session in the vault: not its own token, but one that opens a new session. */
export interface VaultSession {
  username: string;
  token: string;
}

export interface VaultSettings {
  lockAfterBackgrounded: number;
  hideScreenOnBackground: boolean;
}

/** Texts of the device's own prompt, where it has some. */
export interface VaultPrompt {
  title: string;
  description: string;
}

/** The phone shell's plug-in `BiometricVault`: a store that only the device's biometrics open. */
export interface Vault {
  configure(settings: VaultSettings): Promise<void>;
  /** The biometrics that can be used now, such as "TouchID" or "Fingerprint"; "none" without any. */
  getBiometricType(): Promise<{ type: string }>;
  store(session: VaultSession): Promise<void>;
  hasSession(): Promise<{ value: boolean }>;
  /** The kept session, once unlocked; nothing where none is kept. */
  getSession(): Promise<Partial<VaultSession>>;
  clear(): Promise<void>;
  lock(): Promise<void>;
  isLocked(): Promise<{ value: boolean }>;
  unlock(prompt: VaultPrompt): Promise<void>;
}
