export * from './alerte.actions';
export * from './alerte.model';
export { AlerteState } from './alerte.state';
export { AlerteUtilService } from './alerte-util.service';
