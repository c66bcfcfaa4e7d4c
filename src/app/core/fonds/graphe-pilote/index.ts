export * from './graphe-pilote.actions';
export * from './graphe-pilote.model';
export { GraphePiloteService } from './graphe-pilote.service';
export { GraphePiloteState } from './graphe-pilote.state';
