import { computed, signal } from '@angular/core';
import { NavigationEnd, NavigationStart, type Router } from '@angular/router';
import { isOnTheWay } from './app.model';
import { completerEntree, lireEntree, type PageAvant } from './entree';
import { getNumeroPage } from './numero-page';
import { isDejaVue, isDuNavigateur, isParRetour } from './page-quittee';
import { isDUneAutreSession } from './page-session';

const pagesAvant = signal<readonly PageAvant[]>([]);
let numeroVise: number | undefined;

/** The pages that led to the open one, the last one first. */
export const getPagesAvant = computed(() => pagesAvant().map(({ url }) => url));

/** The number of the page to which the present move leads back, by the browser's history or by the way back of a page. */
export const getNumeroVise = (): number => numeroVise ?? getNumeroPage();

/**
 * Where the way back of a saver's page leads: to the page before, past those that are left out. Who has just logged in, or came
 * by a link of another site, has none, and goes on to the home.
 */
export function getPageAvant(isPassee: (page: string) => boolean = () => false): string {
  const avant = getPagesAvant().find((page) => !isPassee(page));
  return avant && !isOnTheWay(avant) ? avant : '/dashboard';
}

/**
 * Each page's entry in the browser's history keeps them, also for a reload. None stands there twice, and the way back drops
 * all that came after the page to which it leads: it never leads in circles.
 */
export function retenirPagesAvant(router: Router) {
  /** The open page, and those before it. */
  let pages: readonly PageAvant[] = [];
  let numero = getNumeroPage();
  /** Which of them the way back leads to; a guard may lead on from there. */
  let visee = 0;
  router.events.subscribe((event) => {
    if (event instanceof NavigationStart) {
      const place = pages.findIndex(({ url }) => url === event.url);
      visee = isParRetour(router) ? Math.max(visee, place) : 0;
      numeroVise = isParRetour(router) ? pages[visee]?.numero : undefined;
    }
    if (!(event instanceof NavigationEnd)) return;
    const url = location.hash.slice(1);
    const gardees = isDejaVue(router) && !isDUneAutreSession(router) ? lireEntree().pages : undefined;
    // The router says so of each move that comes from the browser, also of a link in a text, and of where a guard leads on from
    // there: a page that comes after the former one has not taken its place.
    const isRemplacee =
      !isDuNavigateur(router) && router.currentNavigation()?.extras.replaceUrl && getNumeroPage() <= numero;
    const passees = isParRetour(router) ? visee + 1 : Number(!!isRemplacee);
    const avant = gardees ?? pages.slice(passees);
    pagesAvant.set(avant.filter((autre) => autre.url !== url));
    numero = getNumeroPage();
    pages = [{ url, numero }, ...pagesAvant()];
    visee = 0;
    numeroVise = undefined;
    completerEntree({ pages: pagesAvant() });
  });
}
