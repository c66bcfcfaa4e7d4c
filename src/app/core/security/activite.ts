/** When the saver of this tab last gave a sign: kept with the session, so that a reload or a reopened tab goes on with it. */
const CLE = 'activite';
/** Seconds without a sign after which a session ends. `getToken` of `src/shell/start.js` counts them too. */
const INACTIVITE_MAX = 599;
/** A device corrects its clock by so much while it runs. */
const CORRECTION = 60;

export const noterActivite = () => sessionStorage.setItem(CLE, String(Date.now()));

/** Seconds until the session ends. A sign that is missing or far ahead tells nothing: none are left. */
export function getTempsRestant(): number {
  const secondes = (Date.now() - Number(sessionStorage.getItem(CLE) ?? NaN)) / 1000;
  return secondes > -CORRECTION ? INACTIVITE_MAX - secondes : 0;
}
