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
