export * from './auth.actions';
export * from './auth.model';
export { AuthState } from './auth.state';
export { HandOffService } from './hand-off.service';
export { SecurityService } from './security.service';
export { SessionService } from './session.service';
