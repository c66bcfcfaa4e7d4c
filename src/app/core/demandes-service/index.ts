export * from './demandes.model';
export { DemandesService } from './demandes.service';
export { DemandesRequest, DemandesState } from './demandes.state';
export { type Affiliation, type DemandeRente, RenteService, type ReponsesRente } from './rente.service';
export { type TransfertEntrant, TransfertEntrantService } from './transfert-entrant.service';
