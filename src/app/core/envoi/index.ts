export { type Chercher, type Envoi, Envois, type Issue } from './envois.service';
export { getEchec, getRaison } from './issue';
