let dernier: HTMLElement | undefined;

/** Where the saver was last, also when the browser has taken the focus away from there. */
export const getDernierFocus = () => dernier;

/**
 * A browser takes the focus from a button that rests while its answer is on the way. The button has it again afterwards,
 * unless the saver has gone on elsewhere.
 */
export function rendreFocus() {
  const auRepos = new WeakSet<Node>();
  addEventListener('focusin', ({ target }) => (dernier = target as HTMLElement));
  new MutationObserver((changes) => {
    for (const { target } of changes) {
      if (!(target instanceof HTMLButtonElement)) continue;
      if (target.disabled && target === dernier) auRepos.add(target);
      const isPret = !target.disabled && auRepos.delete(target);
      if (isPret && document.activeElement === document.body) target.focus({ preventScroll: true });
    }
  }).observe(document.body, { subtree: true, attributeFilter: ['disabled'] });
}
