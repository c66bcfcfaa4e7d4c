let dernier: HTMLElement | undefined;
/** All that stood around the saver: what has left the page has no place there any more. */
const lieux = new WeakMap<HTMLElement, EventTarget[]>();

/** Where a reader can go on. A field would open the keyboard of a phone; one more Enter undoes or leaves nothing. */
const REPERES = 'h1, h2, h3, a[href], button:enabled:not([data-defait])';

/** Where the saver was last, also when the browser has taken the focus away from there. */
export const getDernierFocus = () => dernier;

/** The page moves only for who uses the keyboard, and does not see where he is: the next tap meets what is seen. */
export function donnerFocus(element?: HTMLElement | null) {
  element?.focus({ preventScroll: true });
  if (element?.matches('a:focus-visible, button:focus-visible') && !isEnVue(element))
    element.scrollIntoView({ block: 'nearest' });
}

/** With these the saver goes elsewhere by himself. */
export const GESTES = ['wheel', 'touchstart', 'pointerdown', 'keydown'];

/** What comes late moves what stands below it, but not the place of who uses the keyboard out of sight. */
export function garderEnVue() {
  let suivi: EventTarget | null = null;
  addEventListener('focusin', ({ target }) => (suivi = target));
  const lacher = () => (suivi = null);
  for (const geste of GESTES) addEventListener(geste, lacher, { capture: true, passive: true });
  // A screen reader that reads on, and some scroll bars, move the page without a gesture.
  addEventListener('scroll', () => suivi instanceof HTMLElement && !isEnVue(suivi) && lacher(), { passive: true });
  const taille = new ResizeObserver(() => {
    const { activeElement } = document;
    if (activeElement === suivi) donnerFocus(activeElement as HTMLElement | null);
  });
  taille.observe(document.body);
}

/** Its middle is on the screen, and nothing stands over it. */
function isEnVue(element: HTMLElement) {
  const { x, y, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

/**
 * Who was there goes on there. Where that has left the page, it is with what has come in its place, or at the heading above. One
 * that rests has the focus afterwards. Answers whether what comes there is still awaited.
 */
export function reprendreFocus(perdu = dernier): boolean {
  if (!perdu || document.activeElement !== document.body) return false;
  dernier = perdu;
  if (perdu.isConnected) {
    donnerFocus(perdu);
    return false;
  }
  // What stands around the page as well begins with the header.
  const restes = (lieux.get(perdu) ?? []).filter(
    (lieu): lieu is HTMLElement =>
      lieu instanceof HTMLElement && lieu.matches('body *') && !lieu.querySelector('#contenu'),
  );
  const trouver = (lieu?: HTMLElement) => lieu?.querySelector<HTMLElement>(REPERES);
  const trouverAttente = (lieu?: HTMLElement) => lieu?.querySelector('[aria-busy=true]');
  const lieu = restes.find(trouver) ?? restes.find(trouverAttente);
  const [repere, attente] = [trouver(lieu), trouverAttente(lieu)];
  // What was asked for stands above it, once it has come.
  const isDevant = !repere || attente?.compareDocumentPosition(repere) === Node.DOCUMENT_POSITION_FOLLOWING;
  if (attente && isDevant) return true;
  // What stood over the page leaves nothing there: the saver goes on from the page's title.
  const vers = repere ?? document.querySelector('h1');
  if (vers?.matches('h1, h2, h3')) vers.tabIndex = -1;
  vers?.focus({ preventScroll: true });
  return false;
}

/** The focus is nowhere. What a dialog holds for the saver who typed there is no other place. */
const isPerdu = (champ: HTMLElement) =>
  document.activeElement === document.body ||
  (!(champ instanceof HTMLButtonElement) && !!document.activeElement?.matches('mat-dialog-container'));

/**
 * A browser takes the focus from a button or a field that rests while its answer is on the way. It has the focus again
 * afterwards, unless the saver has gone on elsewhere.
 */
export function rendreFocus() {
  const auRepos = new Set<HTMLElement>();
  const noter = (event: Event, element: HTMLElement) => {
    dernier = element;
    const autour = event.composedPath();
    lieux.set(element, autour.slice(autour.indexOf(element)));
  };
  addEventListener('focusin', (event) => noter(event, event.target as HTMLElement));
  // Safari gives no focus to what is tapped: without this, the field before it would have it back, and open the keyboard.
  const onTap = (event: MouseEvent) => {
    const touche = event.detail && (event.target as Element).closest<HTMLElement>('a[href], button');
    if (touche) noter(event, touche);
  };
  addEventListener('click', onTap, true);
  let parti: HTMLElement | undefined;
  new MutationObserver(() => {
    if (dernier && !dernier.isConnected && dernier !== parti) {
      parti = dernier;
      // Who removed it may lead on elsewhere.
      setTimeout(() => {
        if (reprendreFocus()) parti = undefined;
      });
    }
    // It may rest with all that stands around it.
    if (dernier?.matches(':disabled')) auRepos.add(dernier);
    for (const champ of auRepos) {
      if (champ.isConnected && champ.matches(':disabled')) continue;
      auRepos.delete(champ);
      if (isPerdu(champ)) champ.focus({ preventScroll: true });
    }
  }).observe(document.body, { subtree: true, childList: true, attributeFilter: ['disabled'] });
}
