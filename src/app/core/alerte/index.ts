export * from './alerte.model';
export * from './groupes';
export { AlerteService } from './alerte.service';
export * from './alerte.state';
export { AlerteUtilService } from './alerte-util.service';
