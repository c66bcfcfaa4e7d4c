export * from './entreprise.actions';
export * from './entreprise.model';
export { EntrepriseService } from './entreprise.service';
export { EntrepriseState } from './entreprise.state';
