export { type Chercher, type Envoi, Envois, type Issue, siFait } from './envois.service';
export { getEchec, getRaison } from './issue';
