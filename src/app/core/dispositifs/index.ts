export { filtreDispositifVVAutorise, sortByCodeRegroupement } from './cartes';
export * from './dispositifs.actions';
export * from './dispositifs.model';
export { DispositifsService } from './dispositifs.service';
export { DispositifsState } from './dispositifs.state';
