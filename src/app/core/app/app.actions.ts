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
export class AppSetDocumentAttendu {
  static readonly type = '[App] Set Document Attendu';
  constructor(readonly documentAttendu?: string) {}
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
