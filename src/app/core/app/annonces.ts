const STATUT = '[role=status]';
/** Milliseconds until a message is said: the focus has moved by then, which would cut it short. */
const CALME = 500;
/** Milliseconds after which nobody finds a message here a second time. */
const OUBLI = 10_000;

/**
 * A screen reader says what changes in a region that it knows, and misses a message that comes together with its own. So
 * each `role="status"`, when it comes and when it changes, is said by the one region that is always there.
 */
export function annoncerStatuts() {
  const region = document.createElement('div');
  region.className = 'sr';
  // An open dialog hides all else from a screen reader.
  region.setAttribute('aria-live', 'polite');
  document.body.append(region);

  const attendus = new Map<Element, ReturnType<typeof setTimeout>>();
  const annoncer = (statut: HTMLElement) => {
    // Nobody hears it twice.
    statut.setAttribute('aria-live', 'off');
    clearTimeout(attendus.get(statut));
    const dire = () => {
      attendus.delete(statut);
      const texte = statut.isConnected && statut.innerText.replace(/\s+/g, ' ').trim();
      if (!texte) return;
      const annonce = document.createElement('p');
      annonce.textContent = texte;
      region.append(annonce);
      setTimeout(() => annonce.remove(), OUBLI);
    };
    attendus.set(statut, setTimeout(dire, CALME));
  };
  new MutationObserver((changes) => {
    const statuts = new Set<HTMLElement>();
    for (const { target, addedNodes } of changes) {
      const change = (target instanceof Element ? target : target.parentElement)?.closest<HTMLElement>(STATUT);
      if (change) statuts.add(change);
      for (const node of addedNodes) {
        if (!(node instanceof HTMLElement)) continue;
        if (node.matches(STATUT)) statuts.add(node);
        for (const statut of node.querySelectorAll<HTMLElement>(STATUT)) statuts.add(statut);
      }
    }
    statuts.forEach(annoncer);
  }).observe(document.body, { childList: true, characterData: true, subtree: true });
}
