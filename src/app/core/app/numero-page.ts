import { NavigationEnd, type Router } from '@angular/router';
import { type Entree, lireEntree } from './entree';

/** Those before a page in the browser's history have lower numbers. */
export const getNumeroPage = (): number => lireEntree().ɵrouterPageId ?? 0;

/** What an entry of the browser's history keeps when all else is to be forgotten. */
export const getNumero = (): Entree => ({ ɵrouterPageId: lireEntree().ɵrouterPageId });

/** A page whose address was typed gets its number here: without one the refused page's address would stay. */
export function numeroterAdressesTapees(router: Router) {
  let page = 0;
  // After another site the numbers go on: the router alone would begin anew.
  if (!history.state) history.replaceState({ ɵrouterPageId: history.length * 1_000 } satisfies Entree, '');
  router.events.subscribe((event) => {
    if (event instanceof NavigationEnd) page = getNumero().ɵrouterPageId ?? page;
  });
  addEventListener('popstate', ({ state }) => {
    if (!state) history.replaceState({ ɵrouterPageId: page + 1 } satisfies Entree, '');
  });
}
