export { type Chercher, type Envoi, Envois, type Issue, type Trace } from './envois.service';
export { getEchec, getRaison } from './issue';
