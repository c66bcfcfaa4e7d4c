export * from './demandes.model';
export { DemandesService } from './demandes.service';
export { DemandesRequest, DemandesState } from './demandes.state';
