/** The back end's answer to a login. */
export interface Authentication {
  login: string;
  /** Session token: three parts joined by points, the middle one carrying the expiry. */
  token: string;
  /** False while the password must be changed. Set by the client from the answer's header. */
  isPwdSecure: boolean;
  /** An advisor acts for the saver. */
  agentCloneur?: boolean;
  /** What the advisor may do. */
  permissions?: string[];
  /** Host name of the site that holds the account. */
  domain?: string;
  /** The account's site refuses the phone app. */
  unsupportedApp?: boolean;
}

export interface AuthStateModel {
  pending: boolean;
  authentication?: Authentication;
  token?: string;
}

export const AUTH_INITIAL_STATE: AuthStateModel = { pending: false, authentication: undefined, token: undefined };
