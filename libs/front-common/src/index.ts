export { deviceStorage } from './lib/device-storage';
export { splitInfoTrafic } from './lib/html';
export { validateToken } from './lib/token';
export { isCloneurLogin } from './lib/text';
