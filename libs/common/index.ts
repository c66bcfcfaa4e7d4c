export { completer, getArrondis, getArrondisInf, getRepartition, getReste, getSomme } from './arrondis';
export { getFinBlocage } from './blocage';
export { deviceStorage } from './device-storage';
export { getJourPrix, isJourOuvre } from './jours-ouvres';
export { splitInfoTrafic } from './html';
export { removeDuplicates } from './lists';
export { isPeriodicite, MOIS, type Periodicite, PERIODICITES, PETIT_RESTE } from './periodicite';
export { capitalizeFirstLetter, isCloneurLogin } from './text';
export { VERSION } from './version';
