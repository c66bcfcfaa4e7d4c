import { NavigationEnd, type Router } from '@angular/router';
import { isDejaVue, isDuNavigateur, isParRetour } from './page-quittee';
import { isDUneAutreSession } from './page-session';

/** The pages that led to the open one, the last one first. */
export const getPagesAvant = (): readonly string[] => history.state?.avant ?? [];

/**
 * Each page's entry in the browser's history keeps them, also for a reload. None stands there twice, and the way back adds
 * none: it never leads in circles.
 */
export function retenirPagesAvant(router: Router) {
  /** The open page, and those before it. */
  let pages: readonly string[] = [];
  router.events.subscribe((event) => {
    if (!(event instanceof NavigationEnd)) return;
    const page = location.hash.slice(1);
    const isGardee = history.state?.avant && isDejaVue(router) && !isDUneAutreSession(router);
    // The router says so of each move that comes from the browser, also of a link in a text.
    const isRemplacee = !isDuNavigateur(router) && router.currentNavigation()?.extras.replaceUrl;
    const avant = isRemplacee || isParRetour(router) ? pages.slice(1) : pages;
    pages = [page, ...(isGardee ? getPagesAvant() : avant.slice(avant.indexOf(page) + 1))];
    history.replaceState({ ...history.state, avant: pages.slice(1) }, '');
  });
}
