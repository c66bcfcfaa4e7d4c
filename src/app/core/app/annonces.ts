const ALERTE = '[role=alert]';
const DITS = `[role=status], ${ALERTE}`;
/** Milliseconds until a message is said: the focus has moved by then, which would cut it short. */
const CALME = 500;
/** Milliseconds after which nobody finds a message here a second time. */
const OUBLI = 10_000;
/** Milliseconds for which an answer may be on its way without a word. */
const PATIENCE = 1_000;
/** Neither behind an open dialog nor folded. */
const VISIBLE = ':not([aria-hidden=true] *, details:not([open]) *)';
/** What is seen of an answer that a press waits for. */
const ROUE = `:is(.roue, [role=progressbar], mat-dialog-content [aria-busy=true])${VISIBLE}`;
/** Where the focus is while a page that was opened has nothing to read yet. */
const OUVERTURE = 'body, #contenu, h1';

const isAttendue = () =>
  !!document.querySelector(ROUE) ||
  (!!document.activeElement?.matches(OUVERTURE) && !!document.querySelector(`[aria-busy=true]${VISIBLE}`));

/** The field that has the focus is read with it. */
const isLuAuChamp = ({ id }: Element) =>
  !!id && !!document.activeElement?.getAttribute('aria-describedby')?.split(' ').includes(id);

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
 * `role="alert"` by itself, but is cut short when the focus moves then: that one is said here once more. What is on its way
 * is said too, in the words of `attente`.
 */
export function annoncerStatuts(attente: () => string) {
  const region = document.createElement('div');
  region.className = 'sr';
  // An open dialog hides all else from a screen reader.
  region.setAttribute('aria-live', 'polite');
  document.body.append(region);

  const dire = (texte: string) => {
    const annonce = document.createElement('p');
    annonce.textContent = texte;
    region.append(annonce);
    setTimeout(() => annonce.remove(), OUBLI);
    return annonce;
  };

  let patience: ReturnType<typeof setTimeout> | undefined;
  /** Said again from time to time: silence sounds like a page that is stuck. */
  const patienter = () => {
    if (isAttendue()) dire(attente());
    patience = setTimeout(patienter, OUBLI);
  };
  const suivreAttente = () => {
    if (isAttendue()) patience ??= setTimeout(patienter, PATIENCE);
    else {
      clearTimeout(patience);
      patience = undefined;
    }
  };

  const attendus = new Map<Element, ReturnType<typeof setTimeout>>();
  const dits = new WeakMap<Element, string>();
  let dernierFocus = -Infinity;
  addEventListener('focusin', ({ target }) => {
    dernierFocus = performance.now();
    // Another page opens: nobody finds there what was said before.
    if ((target as Element).id === 'contenu') region.replaceChildren();
  });
  const suivre = (message: HTMLElement) => {
    const isAlerte = message.matches(ALERTE);
    // What gives the focus back may have come first.
    const venue = performance.now() - 50;
    // Nobody hears it twice.
    if (!isAlerte) message.setAttribute('aria-live', 'off');
    clearTimeout(attendus.get(message));
    // Emptied in between, it tells the same of something else.
    if (!message.textContent.trim()) dits.delete(message);
    const finir = () => {
      attendus.delete(message);
      // An open dialog hides the page, and says itself what it is about.
      if ((isAlerte && (dernierFocus < venue || isLuAuChamp(message))) || message.closest('[aria-hidden=true]')) return;
      const texte = message.isConnected && lire(message);
      // What was worked out anew and stays as it was is no news.
      if (!texte || dits.get(message) === texte) return;
      if (!isAlerte) dits.set(message, texte);
      // A browser that translates has done so with the message: it would be heard again.
      dire(texte).setAttribute('translate', 'no');
    };
    attendus.set(message, setTimeout(finir, CALME));
  };
  new MutationObserver((changes) => {
    const messages = new Set<HTMLElement>();
    for (const { target, addedNodes } of changes) {
      const lieu = target instanceof Element ? target : target.parentElement;
      const change = lieu?.closest<HTMLElement>(`${DITS}, [aria-live=off]`);
      if (change?.matches(DITS)) messages.add(change);
      for (const node of addedNodes) {
        if (!(node instanceof HTMLElement)) continue;
        if (node.matches(DITS)) messages.add(node);
        for (const message of node.querySelectorAll<HTMLElement>(DITS)) messages.add(message);
      }
    }
    messages.forEach(suivre);
    suivreAttente();
  }).observe(document.body, { childList: true, characterData: true, subtree: true });
}
