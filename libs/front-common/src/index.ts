export { getArrondis, getArrondisInf } from './lib/arrondis';
export { deviceStorage } from './lib/device-storage';
export { splitInfoTrafic } from './lib/html';
export { removeDuplicates } from './lib/lists';
export { capitalizeFirstLetter, isCloneurLogin } from './lib/text';
