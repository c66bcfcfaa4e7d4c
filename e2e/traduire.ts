/**
 * What a browser that translates does to a page, but for the words: each text leaves it, and stands there again in `<font>`,
 * neighbours in one. Runs in the page, before its scripts.
 */
export function traduire() {
  const remplacer = (text: Text) => {
    const { previousSibling } = text;
    const mots = document.createElement('font');
    mots.textContent = text.data;
    if (previousSibling instanceof HTMLFontElement) previousSibling.append(mots);
    else {
      const voisins = document.createElement('font');
      voisins.append(mots);
      text.before(voisins);
    }
    text.remove();
  };
  const remplacerTout = () => {
    const textes: Text[] = [];
    const parcours = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (parcours.nextNode()) textes.push(parcours.currentNode as Text);
    for (const text of textes)
      if (text.data.trim() && !text.parentElement?.closest('script, style, textarea, option, font, [translate=no]'))
        remplacer(text);
  };
  addEventListener('DOMContentLoaded', () => {
    document.documentElement.classList.add('translated-ltr');
    let enRoute: ReturnType<typeof setTimeout> | undefined;
    const suivre = () => {
      enRoute ??= setTimeout(() => {
        enRoute = undefined;
        remplacerTout();
      }, 50);
    };
    new MutationObserver(suivre).observe(document.body, { subtree: true, childList: true, characterData: true });
    remplacerTout();
  });
}
