export * from './auth.actions';
export * from './auth.model';
export { AuthState } from './auth.state';
export { SecurityService } from './security.service';
export { SessionService } from './session.service';
