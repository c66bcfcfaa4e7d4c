export {
  filtreDispositifVVAutorise,
  getCompartimentDetail,
  getOriginDetail,
  isAssurantiel,
  sortByCodeRegroupement,
} from './cartes';
export * from './dispositifs.actions';
export * from './dispositifs.model';
export {
  checkVV,
  type DispositifMetier,
  getNewArrayDispos,
  isProfilComplet,
  ordreDispositifs,
  ordreSupports,
} from './dispositifs-metier';
export { DispositifsService } from './dispositifs.service';
export { DispositifsState } from './dispositifs.state';
export { type AvoirEcheance, type Disponibilite, getDisponibilites, getQuand } from './echeances';
