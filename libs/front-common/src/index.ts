export { getArrondis, getArrondisInf } from './lib/arrondis';
export { deviceStorage } from './lib/device-storage';
export { pwdPattern } from './lib/forms';
export { splitInfoTrafic } from './lib/html';
export { removeDuplicates } from './lib/lists';
export { isNode } from './lib/runtime';
export { capitalizeFirstLetter, isCloneurLogin, isValidJson, sortFilename } from './lib/text';
