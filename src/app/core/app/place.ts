import { NavigationStart, type Router, Scroll } from '@angular/router';

const GESTES = ['wheel', 'touchstart', 'pointerdown', 'keydown'];

/**
 * Back leads to the place where the saver was. The router goes there at once, and a page that is drawn bit by bit is not
 * long enough yet: it is followed until it is, or until the saver goes elsewhere.
 */
export function retrouverPlace(router: Router) {
  let suivi = new AbortController();
  router.events.subscribe((event) => {
    if (event instanceof NavigationStart) suivi.abort();
    if (event instanceof Scroll && event.position) {
      suivi = new AbortController();
      suivre(event.position[1], suivi);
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
