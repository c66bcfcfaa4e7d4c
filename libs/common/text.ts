export const capitalizeFirstLetter = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** True for the login of an advisor who acts for a saver. */
export const isCloneurLogin = (login: string) => /^G[a-zA-Z\d]|g[a-zA-Z\d]|[a-zA-Z]{2}$/.test(login.trim());

/** No saver is known to have such a login: it may be a phone number. That is said, and stops nobody. */
export const isInhabituel = (login: string) => !!login && login.length !== 8 && !isCloneurLogin(login);
