import { type Authentication } from './auth.model';

export class AuthLoginSsoRequest {
  static readonly type = '[Auth] Login Sso Request';
  constructor(readonly payload: { authToken: string; loginClone?: string }) {}
}

export class AuthLoginSuccess {
  static readonly type = '[Auth] Login Success';
  constructor(readonly payload: Authentication) {}
}

export class Logout {
  static readonly type = '[Auth] Logout';
}

export class LogoutSuccess {
  static readonly type = '[Auth] Logout Success';
}
