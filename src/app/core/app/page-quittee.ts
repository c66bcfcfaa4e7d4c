import { type NavigationBehaviorOptions, NavigationStart, type Router, Scroll } from '@angular/router';
import { lireEntree } from './entree';
import { GESTES, getDernierFocus } from './focus';
import { getEtatPage } from './ouverts';

/** The move comes from the browser: Back, or an address that was typed. */
export const isDuNavigateur = (router: Router) => router.currentNavigation()?.trigger !== 'imperative';

/** The browser's history leads back to a page, or a reload does; not to where that page's guards lead on. */
export const isDejaVue = (router: Router) =>
  (router.currentNavigation()?.id === 1 || isDuNavigateur(router)) && !!lireEntree().navigationId;

/** The way back of a page leads there (`commeQuittee`). */
export const isParRetour = (router: Router) =>
  [RETOUR, RETOUR_EN_HAUT].includes(router.currentNavigation()?.extras.info as object);

/** How a page was left: how far it was read, and what its entry in the browser's history keeps for it. */
interface Quittee {
  haut: number;
  /** The link that was followed, which of those that lead there, and where it stood on the screen. */
  lien?: { href: string; rang: number; top: number };
  state?: object;
}

/** By address. */
const quittees = new Map<string, Quittee>();

const RETOUR = {};
const RETOUR_EN_HAUT = {};

/** For a move that leads back, so that the page is found as it was left: `navigateByUrl(url, commeQuittee(url))`. */
export const commeQuittee = (url: string): NavigationBehaviorOptions => ({
  info: RETOUR,
  state: quittees.get(url)?.state,
});

/** For a move that leads back to a page which has something new to tell, and is read from its top. */
export const enHaut: NavigationBehaviorOptions = { info: RETOUR_EN_HAUT };

/**
 * Back leads to the place where the saver was. The router goes there at once, and a page that is drawn bit by bit is not
 * long enough yet: it is followed until it is, or until the saver goes elsewhere.
 */
export function retrouverPages(router: Router) {
  let suivi = new AbortController();
  let isRetour = false;
  router.events.subscribe((event) => {
    if (event instanceof NavigationStart) {
      suivi.abort();
      // After the browser's own Back, its history stands at the next page already.
      const state = event.navigationTrigger === 'imperative' ? getEtatPage() : undefined;
      quittees.set(router.url, { haut: getHaut(), lien: getLien(), state });
      isRetour = !!event.restoredState || router.currentNavigation()?.extras.info === RETOUR;
    }
    // The router takes a page under a dialog to be at its top.
    const quittee = quittees.get(router.url);
    const haut = event instanceof Scroll && (event.position?.[1] || (isRetour && quittee?.haut));
    if (haut) {
      suivi = new AbortController();
      suivre({ haut, lien: quittee?.lien }, suivi);
    } else if (event instanceof Scroll && !event.anchor) {
      // Who has enlarged the page with two fingers would still see the corner where the last one was left.
      document.body.scrollIntoView({ inline: 'start', behavior: 'instant' });
      if (isTenue()) {
        suivi = new AbortController();
        resterEnHaut(suivi.signal);
      }
    }
  });
}

const isTenue = () => document.documentElement.classList.contains('cdk-global-scrollblock');

/** What closes with the former page lets go of the new one, and would move it to where that one was read. */
function resterEnHaut(signal: AbortSignal) {
  const tenue = new MutationObserver(() => {
    if (isTenue()) return;
    tenue.disconnect();
    scrollTo({ top: 0, behavior: 'instant' });
  });
  tenue.observe(document.documentElement, { attributeFilter: ['class'] });
  signal.addEventListener('abort', () => tenue.disconnect());
}

/** A dialog holds the page below it by moving it up. */
const getHaut = () => scrollY || -parseFloat(document.documentElement.style.top) || 0;

const getLiens = (href: string) => [...document.querySelectorAll<HTMLElement>(`main a[href="${CSS.escape(href)}"]`)];

function getLien() {
  const lien = getDernierFocus();
  const href = lien?.getAttribute('href');
  const rang = lien && href ? getLiens(href).indexOf(lien) : -1;
  return lien && href && rang >= 0 ? { href, rang, top: lien.getBoundingClientRect().top } : undefined;
}

/**
 * Lines of a long list get their height only in sight, so the one that was followed says where the saver was. It is held there
 * until the saver moves, also by a tap on an iPhone's clock: that leads to the top, and the page hears of no gesture.
 */
function suivre({ haut, lien }: Quittee, suivi: AbortController) {
  const { signal } = suivi;
  let tenu = 0;
  const taille = new ResizeObserver(() => {
    const ligne = lien && getLiens(lien.href).at(lien.rang);
    const vers = ligne ? scrollY + ligne.getBoundingClientRect().top - lien.top : haut;
    if (scrollY < Math.min(tenu, vers)) return suivi.abort();
    scrollTo({ top: vers, behavior: 'instant' });
    // Who has no eyes on the screen goes on there too.
    if (ligne && document.activeElement?.matches('h1')) ligne.focus({ preventScroll: true });
    if (ligne) tenu = scrollY;
    else if (!lien && Math.abs(scrollY - haut) < 1) suivi.abort();
  });
  signal.addEventListener('abort', () => taille.disconnect());
  for (const geste of GESTES) addEventListener(geste, () => suivi.abort(), { signal, passive: true });
  taille.observe(document.body);
}
