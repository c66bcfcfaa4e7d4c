import { NavigationEnd, type Router } from '@angular/router';
import { getSession } from '../security/activite';
import { isDejaVue } from './page-quittee';

/** Each page in the browser's history names the session that has opened it. */
export function nommerSessions(router: Router) {
  router.events.subscribe((event) => {
    if (event instanceof NavigationEnd) history.replaceState({ ...history.state, session: getSession() }, '');
  });
}

/** The browser's history leads to a page of an earlier session, which may have been another saver's. */
export const isDUneAutreSession = (router: Router) =>
  isDejaVue(router) && !!history.state.session && history.state.session !== getSession();
