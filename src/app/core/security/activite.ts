/**
 * The last sign of the saver, one for all pages of a session: a reload, a copied tab and a page that the browser has kept
 * read the same one. The end of the session removes the sign, and with it every page that is left of the session.
 */
const SIGNE = 'activite.';
/** The tab's own name for its session, random and the same in a copy of the tab. */
const SESSION = 'session';
/** Seconds without a sign after which a session ends. `getToken` of `src/shell/start.js` counts them too. */
const INACTIVITE_MAX = 599;
/** A device corrects its clock by so much while it runs. */
const CORRECTION = 60;
/** Seconds after which the sign of a tab that was closed without a logout is removed. */
const OUBLI = 24 * 3600;

/** The page's own session: when a kept page comes back, the tab's storage may hold the next person's. */
let session = sessionStorage.getItem(SESSION);

export const getSession = () => session;

const getSecondes = (cle = SIGNE + session) => (Date.now() - Number(localStorage.getItem(cle) ?? NaN)) / 1000;

export function ouvrirSession() {
  for (const cle of Object.keys(localStorage)) {
    if (cle.startsWith(SIGNE) && getSecondes(cle) > OUBLI) localStorage.removeItem(cle);
  }
  session = crypto.randomUUID();
  sessionStorage.setItem(SESSION, session);
  localStorage.setItem(SIGNE + session, String(Date.now()));
}

/** False once a page has logged out. */
export const isSessionOuverte = () => localStorage.getItem(SIGNE + session) !== null;

/** Ends the session for all its pages. Where its time was over, each tells so itself. */
export function fermerSession(isTempsEcoule = false) {
  if (isTempsEcoule) localStorage.setItem(SIGNE + session, '0');
  else localStorage.removeItem(SIGNE + session);
  sessionStorage.removeItem(SESSION);
  session = null;
}

/** No sign brings back a session whose time was over. A page that scrolls gives many in a second: one is enough. */
export function noterActivite() {
  if (getTempsRestant() > 0 && Math.abs(getSecondes()) >= 1) localStorage.setItem(SIGNE + session, String(Date.now()));
}

/** Seconds until the session ends. A sign that is missing or far ahead tells nothing: none are left. */
export function getTempsRestant(): number {
  const secondes = getSecondes();
  return secondes > -CORRECTION ? INACTIVITE_MAX - secondes : 0;
}
