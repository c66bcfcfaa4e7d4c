export { type Chercher, siFait } from './chercher';
export { type Envoi, Envois, type Issue } from './envois.service';
export { getEchec, getRaison } from './issue';
