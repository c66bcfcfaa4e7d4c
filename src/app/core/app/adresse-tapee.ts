import { NavigationEnd, type Router } from '@angular/router';

/**
 * The router numbers the pages that it opens, to know how far a refused Back has to return. A page whose address was typed
 * gets its number here: without one the refused page's address would stay.
 */
export function numeroterAdressesTapees(router: Router) {
  let page = 0;
  router.events.subscribe((event) => {
    if (event instanceof NavigationEnd) page = history.state?.ɵrouterPageId ?? page;
  });
  addEventListener('popstate', ({ state }) => {
    if (!state) history.replaceState({ ɵrouterPageId: page + 1 }, '');
  });
}
