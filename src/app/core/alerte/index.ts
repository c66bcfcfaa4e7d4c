export * from './alerte.actions';
export * from './alerte.model';
export * from './groupes';
export { AlerteState } from './alerte.state';
export { AlerteUtilService } from './alerte-util.service';
