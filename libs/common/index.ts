export { getArrondis, getArrondisInf } from './arrondis';
export { deviceStorage } from './device-storage';
export { isJourOuvre } from './jours-ouvres';
export { splitInfoTrafic } from './html';
export { removeDuplicates } from './lists';
export { capitalizeFirstLetter, isCloneurLogin } from './text';
