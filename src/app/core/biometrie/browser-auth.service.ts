import { type Vault } from './identity.model';

const done = () => Promise.resolve();
const no = () => Promise.resolve({ value: false });

/** Stands for the vault where there is none. A browser has no safe place for a token, so nothing is kept. */
export class BrowserAuthService implements Vault {
  readonly configure = done;
  readonly getBiometricType = () => Promise.resolve({ type: 'none' });
  readonly store = () => Promise.reject(new Error('This device has no vault'));
  readonly hasSession = no;
  readonly getSession = () => Promise.resolve({});
  readonly clear = done;
  readonly lock = done;
  readonly isLocked = no;
  readonly unlock = done;
}
