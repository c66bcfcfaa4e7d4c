export { BasesJuridiquesService } from './bases-juridiques.service';
export * from './juridique.actions';
export * from './juridique.model';
export { JuridiqueState } from './juridique.state';
export * from './juridique-utils';
