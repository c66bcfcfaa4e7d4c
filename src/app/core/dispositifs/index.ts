export { filtreDispositifVVAutorise, getCompartimentDetail, getOriginDetail, isToutEnRente } from './cartes';
export * from './dispositifs.actions';
export * from './dispositifs.model';
export {
  checkVV,
  type DispositifMetier,
  grouperPlans,
  isProfilComplet,
  ordreDispositifs,
  ordreSupports,
} from './dispositifs-metier';
export { DispositifsService } from './dispositifs.service';
export { DispositifsState } from './dispositifs.state';
export {
  type AvoirEcheance,
  type Disponibilite,
  getDisponibilites,
  getDispoFerme,
  getQuand,
  getRetraite,
  isBloqueFerme,
} from './echeances';
export { getGestion, isGestionProfilee } from './plan';
export { getPoche, isDeduite, isVolontaire, type Poche } from './poches';
export { getEnUneFois, getSortie } from './sortie';
