import { type Authentication, type PasswordChange } from './auth.model';

/** The back end accepted a login, of whatever kind. */
export class AuthLoginSuccess {
  static readonly type = '[Auth] Login Success';
  constructor(readonly payload: Authentication) {}
}

/** The page at which a session has ended by itself: its saver comes back there. */
export interface FinSession {
  page: string;
  login?: string;
  /** The back end has refused what was being sent there, since the session was over. */
  isRefuse?: boolean;
}

/** The session is over, and all that the tab keeps of it. The page's memory goes with the page. */
export class SessionEnded {
  static readonly type = '[Auth] Session Ended';
  constructor(readonly fin?: FinSession) {}
}

/** Fails with the back end's status; `isPasswordRefused` tells a refused new password from everything else. */
export class AuthorizationChangePassword {
  static readonly type = '[Auth] Change Password';
  constructor(readonly payload: PasswordChange) {}
}

/** Keeps a token in the device's vault, with which biometrics open a session. */
export class GetBioTokenRequest {
  static readonly type = '[Auth] Get Bio Token Request';
}

/**
 * Removes it: the saver wants no more of it, or the back end has refused it, and a new one has to be asked for. One that
 * belongs to another saver goes without a word.
 */
export class ClearBioTokenRequest {
  static readonly type = '[Auth] Clear Bio Token Request';
  constructor(readonly reason: 'deleted' | 'renew' | 'other' = 'deleted') {}
}
