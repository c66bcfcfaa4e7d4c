export * from './demandes.model';
export { DemandesService } from './demandes.service';
export { employeurRejoint } from './employeur-rejoint';
export { DemandesRequest, DemandesState } from './demandes.state';
