/**
 * When the saver last gave a sign, in any page of this session: a reload, a copied tab and a page that the browser has kept
 * go by the same one. It is gone when the session has ended, and then none of them is to go on.
 */
const SIGNE = 'activite.';
/** The tab's own name for its session, random and the same in a copy of the tab. */
const SESSION = 'session';
/** Seconds without a sign after which a session ends. `getToken` of `src/shell/start.js` counts them too. */
const INACTIVITE_MAX = 599;
/** A device corrects its clock by so much while it runs. */
const CORRECTION = 60;
/** Of a tab that was closed without a logout. */
const OUBLI = 24 * 3600;

/** By the time a kept page comes back, the tab's storage may hold the next person's session: the page knows its own. */
let session = sessionStorage.getItem(SESSION);

const getSecondes = (cle = SIGNE + session) => (Date.now() - Number(localStorage.getItem(cle) ?? NaN)) / 1000;

export function ouvrirSession() {
  for (const cle of Object.keys(localStorage)) {
    if (cle.startsWith(SIGNE) && getSecondes(cle) > OUBLI) localStorage.removeItem(cle);
  }
  session = crypto.randomUUID();
  sessionStorage.setItem(SESSION, session);
  localStorage.setItem(SIGNE + session, String(Date.now()));
}

/** Whether no page has ended the session. */
export const isSessionOuverte = () => localStorage.getItem(SIGNE + session) !== null;

export function fermerSession() {
  localStorage.removeItem(SIGNE + session);
  sessionStorage.removeItem(SESSION);
}

/** A page that scrolls gives many signs in a second: one is enough. */
export function noterActivite() {
  if (isSessionOuverte() && Math.abs(getSecondes()) >= 1) localStorage.setItem(SIGNE + session, String(Date.now()));
}

/** Seconds until the session ends. A sign that is missing or far ahead tells nothing: none are left. */
export function getTempsRestant(): number {
  const secondes = getSecondes();
  return secondes > -CORRECTION ? INACTIVITE_MAX - secondes : 0;
}
