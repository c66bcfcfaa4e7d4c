export { COMMANDES, getParFonds, toTrace, toTracePer } from './commande';
export { type Changement, type Chercher, type Envoi, siFait } from './envoi';
export { CONDUIT, Envois, type Issue } from './envois.service';
export { getEchec, getRaison } from './issue';
