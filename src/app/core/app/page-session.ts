import { NavigationEnd, type Router } from '@angular/router';
import { type Store } from '@ngxs/store';
import { AuthState } from '../security';
import { getSession } from '../security/activite';
import { isDejaVue } from './page-quittee';

/** The same saver is known by it again. Thousands of logins have the same one: it tells nobody who that was. */
function getMarque(store: Store): number {
  const { login = '' } = store.selectSnapshot(AuthState.authentication) ?? {};
  return [...login].reduce((marque, signe) => (marque * 31 + signe.charCodeAt(0)) % 9973, 0);
}

/** Each page in the browser's history names the session that has opened it, and bears the mark of its saver. */
export function nommerSessions(router: Router, store: Store) {
  router.events.subscribe((event) => {
    if (event instanceof NavigationEnd) {
      history.replaceState({ ...history.state, session: getSession(), marque: getMarque(store) }, '');
    }
  });
}

/** The browser's history leads to a page of an earlier session. */
export const isDUneAutreSession = (router: Router) =>
  isDejaVue(router) && !!history.state.session && history.state.session !== getSession();

/** The browser's history leads to a page that was opened for another saver. */
export const isDUnAutreEpargnant = (router: Router, store: Store) =>
  isDUneAutreSession(router) && history.state.marque !== getMarque(store);
