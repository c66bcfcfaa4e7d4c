import { NavigationEnd, type Router } from '@angular/router';
import { type Store } from '@ngxs/store';
import { AuthState } from '../security';
import { getSession } from '../security/activite';
import { getMarque } from '../security/marque';
import { completerEntree, lireEntree } from './entree';
import { isDejaVue } from './page-quittee';

/** Of the saver whose session is open. */
export const lireMarque = (store: Store) => getMarque(store.selectSnapshot(AuthState.authentication)?.login);

/** Each page in the browser's history names the session that has opened it, and bears the mark of its saver. */
export function nommerSessions(router: Router, store: Store) {
  router.events.subscribe((event) => {
    if (event instanceof NavigationEnd) completerEntree({ session: getSession(), marque: lireMarque(store) });
  });
}

/** The browser's history leads to a page of an earlier session. */
export const isDUneAutreSession = (router: Router) => {
  const { session } = lireEntree();
  return isDejaVue(router) && !!session && session !== getSession();
};

/** The browser's history leads to a page that was opened for another saver. */
export const isDUnAutreEpargnant = (router: Router, store: Store) =>
  isDUneAutreSession(router) && lireEntree().marque !== lireMarque(store);
