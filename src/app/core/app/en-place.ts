import { getControle } from './double-clic';

/** A dialog scrolls by itself. */
const getDefilant = (element: Element) => element.closest('mat-dialog-content') ?? document.documentElement;

/**
 * What closes takes up all that stands below it. What was pressed there, or has the focus, stays where it is on the screen, also
 * where the browser does not see to it.
 */
export function garderEnPlace() {
  let presse: Element | null = null;
  let [haut, defile] = [0, 0];
  const noter = (element: Element | null) => {
    presse = element;
    if (presse) [haut, defile] = [presse.getBoundingClientRect().top, getDefilant(presse).scrollTop];
  };
  addEventListener('focusin', ({ target }) => noter(getControle(target)));
  addEventListener('click', ({ target }) => noter(getControle(target)), true);
  new MutationObserver(() => {
    const ecart = presse?.isConnected ? presse.getBoundingClientRect().top - haut : 0;
    if (!presse || ecart >= 0) return;
    const defilant = getDefilant(presse);
    // Else the page has been scrolled on.
    if (defilant.scrollTop <= defile) defilant.scrollBy({ top: ecart, behavior: 'instant' });
    noter(presse);
  }).observe(document.body, { subtree: true, childList: true, attributeFilter: ['open'] });
}
