import { NavigationStart, type Router, Scroll } from '@angular/router';

/** Given with a move that leads back: `navigateByUrl(url, { info: RETOUR })`. */
export const RETOUR = { isRetour: true };

const GESTES = ['wheel', 'touchstart', 'pointerdown', 'keydown'];

/**
 * Back leads to the place where the saver was. The router goes there at once, and a page that is drawn bit by bit is not
 * long enough yet: it is followed until it is, or until the saver goes elsewhere.
 */
export function retrouverPlace(router: Router) {
  let suivi = new AbortController();
  /** Where each page was left. */
  const places = new Map<string, number>();
  let isRetour = false;
  router.events.subscribe((event) => {
    if (event instanceof NavigationStart) {
      suivi.abort();
      places.set(router.url, scrollY);
      isRetour = router.currentNavigation()?.extras.info === RETOUR;
    }
    const place = event instanceof Scroll && (event.position?.[1] ?? (isRetour ? places.get(router.url) : undefined));
    if (place) {
      suivi = new AbortController();
      suivre(place, suivi);
    }
  });
}

function suivre(place: number, suivi: AbortController) {
  const { signal } = suivi;
  const taille = new ResizeObserver(() => {
    scrollTo({ top: place, behavior: 'instant' });
    if (Math.abs(scrollY - place) < 1) suivi.abort();
  });
  signal.addEventListener('abort', () => taille.disconnect());
  for (const geste of GESTES) addEventListener(geste, () => suivi.abort(), { signal, passive: true });
  taille.observe(document.body);
}
