export * from './entreprise.actions';
export * from './entreprise.model';
export { EntrepriseService, type Parametres } from './entreprise.service';
export { EntrepriseState } from './entreprise.state';
