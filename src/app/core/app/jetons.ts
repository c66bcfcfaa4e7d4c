import { type Location } from '@angular/common';
import { NavigationEnd, type Router } from '@angular/router';

/** What stands there opens an account. `src/shell/start.js` asks the same. */
export const hasJeton = (adresse: string) => /token=|pwd-reset/i.test(adresse);

const SANS_JETON = { token: null, authToken: null, loginClone: null };

/**
 * The token of a link leaves the address as soon as its page has it, also where the same link is opened again: whoever presses
 * Back later finds none. The page still reads it from its route.
 */
export function oterJetons(router: Router, location: Location) {
  router.events.subscribe((event) => {
    if (!(event instanceof NavigationEnd)) return;
    const adresse = router
      .createUrlTree([], { queryParams: SANS_JETON, queryParamsHandling: 'merge', preserveFragment: true })
      .toString()
      .replace(/(\/pwd-reset)\/[^?#]+/, '$1');
    if (adresse !== event.urlAfterRedirects) location.replaceState(adresse, '', location.getState());
  });
}
