import { type SnackBar } from './app.model';

export class AppSetBaseUrl {
  static readonly type = '[App] Set Base Url';
  constructor(readonly url: string) {}
}
export class AppSetRedirectUrl {
  static readonly type = '[App] Set Redirect Url';
  /** `login`: whose page it is; another saver does not come there. */
  constructor(
    readonly redirectUrl?: string,
    readonly login?: string,
  ) {}
}
export class AppIsLoading {
  static readonly type = '[App] Is Loading';
  constructor(readonly loading: boolean) {}
}
export class AppSetDocumentAttendu {
  static readonly type = '[App] Set Document Attendu';
  constructor(readonly documentAttendu?: string) {}
}
export class AppUpdateBiometrics {
  static readonly type = '[App] Update Biometrics';
  constructor(readonly payload: { available: boolean; biometricType: string; hasStoredSession: boolean }) {}
}
export class AppSetHasStoredSession {
  static readonly type = '[App] Set Has Stored Session';
  constructor(readonly hasStoredSession: boolean) {}
}
export class AppSetAppToUpdate {
  static readonly type = '[App] Set App To Update';
  constructor(readonly appToUpdate: boolean) {}
}
export class AppSetAppObsolete {
  static readonly type = '[App] Set App Obsolete';
  constructor(readonly appObsolete: boolean) {}
}
export class AppShowSnackBar {
  static readonly type = '[App] Show Snack Bar';
  constructor(readonly payload?: SnackBar) {}
}
/** A part of the application did not arrive: the root component offers to load it again. */
export class ScriptNotLoaded {
  static readonly type = '[App] Script Not Loaded';
}
/** The browser refused a new window: the root component offers the address to the saver. */
export class ExternalNavigation {
  static readonly type = '[App] External Navigation';
  constructor(readonly url: string) {}
}
