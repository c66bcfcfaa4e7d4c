const ALERTE = '[role=alert]';
const DITS = `[role=status], ${ALERTE}`;
/** Milliseconds until a message is said: the focus has moved by then, which would cut it short. */
const CALME = 500;
/** Milliseconds after which nobody finds a message here a second time. */
const OUBLI = 10_000;

/** Lines that begin anew are sentences: a day at the end of one would run into the amount that begins the next. */
const lire = ({ innerText }: HTMLElement) =>
  innerText
    .trim()
    .replace(/([^\s.,:;!?])\s*\n\s*(?=[\p{Lu}\d])/gu, '$1. ')
    // The blanks of an amount stay: a plain one makes two numbers of it.
    .replace(/[ \n\t]+/g, ' ');

/**
 * A screen reader says what changes in a region that it knows, and misses a message that comes together with its own. So
 * each `role="status"`, when it comes and when it changes, is said by the one region that is always there. It says a
 * `role="alert"` by itself, but is cut short when the focus moves then: that one is said here once more.
 */
export function annoncerStatuts() {
  const region = document.createElement('div');
  region.className = 'sr';
  // An open dialog hides all else from a screen reader.
  region.setAttribute('aria-live', 'polite');
  document.body.append(region);

  const attendus = new Map<Element, ReturnType<typeof setTimeout>>();
  const dits = new WeakMap<Element, string>();
  let dernierFocus = -Infinity;
  addEventListener('focusin', () => (dernierFocus = performance.now()));
  const annoncer = (message: HTMLElement) => {
    const isAlerte = message.matches(ALERTE);
    // What gives the focus back may have come first.
    const venue = performance.now() - 50;
    // Nobody hears it twice.
    if (!isAlerte) message.setAttribute('aria-live', 'off');
    clearTimeout(attendus.get(message));
    // Emptied in between, it tells the same of something else.
    if (!message.textContent.trim()) dits.delete(message);
    const dire = () => {
      attendus.delete(message);
      if (isAlerte && dernierFocus < venue) return;
      const texte = message.isConnected && lire(message);
      // What was worked out anew and stays as it was is no news.
      if (!texte || dits.get(message) === texte) return;
      if (!isAlerte) dits.set(message, texte);
      const annonce = document.createElement('p');
      annonce.textContent = texte;
      region.append(annonce);
      setTimeout(() => annonce.remove(), OUBLI);
    };
    attendus.set(message, setTimeout(dire, CALME));
  };
  new MutationObserver((changes) => {
    const messages = new Set<HTMLElement>();
    for (const { target, addedNodes } of changes) {
      const change = (target instanceof Element ? target : target.parentElement)?.closest<HTMLElement>(DITS);
      if (change) messages.add(change);
      for (const node of addedNodes) {
        if (!(node instanceof HTMLElement)) continue;
        if (node.matches(DITS)) messages.add(node);
        for (const message of node.querySelectorAll<HTMLElement>(DITS)) messages.add(message);
      }
    }
    messages.forEach(annoncer);
  }).observe(document.body, { childList: true, characterData: true, subtree: true });
}
