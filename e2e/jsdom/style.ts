/// <reference types="vite/client" />
import STYLES from '../../src/styles.css?inline';

export { STYLES };

const BLOCS =
  'article, aside, blockquote, dd, details, dialog, div, dl, dt, fieldset, figure, footer, form, h1, h2, h3, h4, header, hr, legend, li, main, nav, ol, p, section, summary, table, tr, ul';

/** The size of a phone, in pixels. */
export const TELEPHONE = { width: 390, height: 844 };
export const ecran = { ...TELEPHONE };

interface Regle {
  selecteur: string;
  display: string;
  media: string;
}

/** What the styles say of `display`, by the last name in a selector: few rules are then tried on each element. */
const regles = new Map<string, Regle[]>();
const lues = new Set<string>();

export function isVrai(media: string): boolean {
  const [, quoi, px] = /\((min|max)-width: *(\d+)px\)/.exec(media) ?? [];
  return quoi
    ? (quoi === 'min') === ecran.width >= Number(px)
    : /pointer: fine|hover: hover|reduce|screen|all/.test(media);
}

function noter(toutes: CSSRuleList, dans = '') {
  for (const regle of Array.from(toutes)) {
    const { selectorText, style, media, cssRules } = regle as CSSStyleRule & CSSMediaRule;
    // What leaves the flow stands on its own.
    const display = style?.display || (/absolute|fixed/.test(style?.position) && 'block');
    if (selectorText && display)
      for (const selecteur of selectorText.split(/,(?![^(]*\))/)) {
        const fin = selecteur
          .trim()
          .split(/[\s>+~]+/)
          .at(-1)!;
        const [cle = '*'] = /\.[\w-]+|\[_ng[\w-]+\]|^[\w-]+/.exec(fin) ?? [];
        regles.set(cle, [...(regles.get(cle) ?? []), { selecteur, display, media: dans }]);
      }
    if (cssRules && media) noter(cssRules, media.mediaText);
  }
}

/** Each load of the page brings the same ones. */
export function lireStyles() {
  for (const style of document.querySelectorAll('style')) {
    if (lues.has(style.textContent) || !style.sheet) continue;
    lues.add(style.textContent);
    noter(style.sheet.cssRules);
  }
}

const commun = document.createElement('style');
commun.textContent = STYLES;
document.head.append(commun);
lireStyles();
commun.remove();

const correspond = (element: Element, selecteur: string) => {
  try {
    return element.matches(selecteur);
  } catch {
    // This window does not know all of them.
    return false;
  }
};

function getDisplay(element: Element): string {
  let display = element.matches(BLOCS) ? 'block' : 'inline';
  const noms = ['*', element.localName, ...[...element.classList].map((nom) => `.${nom}`)];
  const attributs = element.getAttributeNames().filter((nom) => nom.startsWith('_ng'));
  for (const cle of [...noms, ...attributs.map((nom) => `[${nom}]`)])
    for (const regle of regles.get(cle) ?? [])
      if ((!regle.media || isVrai(regle.media)) && correspond(element, regle.selecteur)) display = regle.display;
  return display;
}

const CACHE = '[hidden], details:not([open]) > :not(summary)';
export const isCache = (element: Element): boolean => !!element.closest(CACHE) || getDisplay(element) === 'none';

/** A line as it is read. */
export const serrer = (texte: string) =>
  texte
    .replace(/[\u200b\u00ad]/g, '')
    .replace(/\s+/g, ' ')
    .trim();

/** The text with its lines, as it is seen. `dire` may say something in place of an element. */
export const lireVu = (node: Node, dire: (element: Element) => string | undefined = () => undefined): string =>
  node.parentElement?.closest(CACHE) ? '' : lire(node, node.parentElement ? getDisplay(node.parentElement) : '', dire);

function lire(node: Node, autour: string, dire: (element: Element) => string | undefined): string {
  if (node.nodeType === Node.TEXT_NODE) return node.textContent!;
  if (!(node instanceof Element) || node.matches(`script, style, ${CACHE}`)) return '';
  const display = getDisplay(node);
  if (display === 'none') return '';
  const texte = dire(node) ?? [...node.childNodes].map((fils) => lire(fils, display, dire)).join('');
  // It stands on a line, or in a cell, of its own.
  const isBloc = display !== 'inline' || /flex|grid/.test(autour) || node.localName === 'br';
  return isBloc ? `\n${texte}\n` : texte;
}
