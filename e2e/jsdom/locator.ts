/*
 * Finds elements in the document and acts on them without a browser. A locator holds no elements
 * but a function that searches, chained onto that of its parent, so each use looks at the document
 * as it is then. What needs a single element waits for it in `attendre`, while lists and counts
 * wait only for the page to be calm. Actions go through `agir`, which shares `saisis` with `blur`
 * so that a typed field sends `change` when it is left.
 */
import { type Page, PAUSE } from './page.ts';
import { isCache, lireVu, serrer } from './style.ts';

export type Texte = string | RegExp;
interface Nom {
  name?: Texte;
  exact?: boolean;
  level?: number;
  includeHidden?: boolean;
}

export const lire = ({ textContent }: Node) => serrer(textContent ?? '');
/** A pattern is tried on the text with its own blanks, as in a browser. */
export const correspond = (lu: string, voulu: Texte, exact = false) =>
  voulu instanceof RegExp
    ? voulu.test(lu)
    : exact
      ? serrer(lu) === serrer(voulu)
      : serrer(lu).toLowerCase().includes(serrer(voulu).toLowerCase());

interface Filtre {
  hasText?: Texte;
  hasNotText?: Texte;
  visible?: boolean;
  has?: Locator;
}

interface Fichier {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

/** What has a role by itself. */
const ROLES: Record<string, string> = {
  button: 'button',
  radio: '[type=radio]',
  checkbox: '[type=checkbox]',
  heading: 'h1, h2, h3, h4',
  group: 'fieldset, details',
  link: 'a[href]',
  main: 'main',
  list: 'ul, ol',
  listitem: 'li',
  navigation: 'nav',
  progressbar: 'progress',
  row: 'tr',
  table: 'table',
  textbox: 'textarea, [type=text], [type=email], [type=tel], input:not([type])',
  searchbox: '[type=search]',
  article: 'article',
  img: 'img',
  combobox: 'select',
  // These are always named.
  ...Object.fromEntries(['alert', 'dialog', 'radiogroup', 'status', 'switch'].map((role) => [role, `[role=${role}]`])),
};

/**
 * One hidden ancestor hides the element. A detached one may have no hidden ancestor, hence the
 * last check.
 */
export const isVu = (element: Element) => {
  for (let un: Element | null = element; un; un = un.parentElement) if (isCache(un)) return false;
  return element.isConnected;
};

/** What a screen reader calls it. */
function nommer(element: Element): string {
  const ids = element.getAttribute('aria-labelledby')?.split(' ');
  // An id that leads nowhere yields an empty list, which `flatMap` drops. Without
  // `aria-labelledby` the field's own labels count.
  const labels = ids?.flatMap((id) => document.getElementById(id) ?? []) ?? [
    ...((element as HTMLInputElement).labels ?? []),
  ];
  // With no label a legend inside gives the name, and failing that the element's own content. An
  // `aria-label` goes before all of these.
  const noms = labels.length ? labels : [element.querySelector('legend') ?? element];
  return (
    element.getAttribute('aria-label') ??
    noms
      .map((nom) => lireVu(nom, dire))
      .join(' ')
      .replace(/\s+/g, ' ')
      .trim()
  );
}

/**
 * Parts hidden from screen readers give an empty string, others their label, alternative text or
 * `data-dit`, and undefined when they have none.
 */
const dire = (element: Element) =>
  element.matches('[aria-hidden=true]')
    ? ''
    : (element.getAttribute('aria-label') ?? element.getAttribute('alt') ?? (element as HTMLElement).dataset['dit']);

/** Runs in the page, unless it asks where something is drawn. */
export function evaluer<T, A>(run: (quoi: A) => T, quoi: A): T {
  // The source of the function is searched, since measures mean nothing without a layout: `(e) =>
  // e.scrollTop` throws here. Only what the function itself spells out is caught, not what it
  // calls.
  if (/Rect|scroll|offset|client(Width|Height)|inner(Width|Height)|FromPoint/.test(`${run}`))
    throw new Error(`${run} needs a browser`);
  return run(quoi);
}

/** What was typed and not left yet. */
const saisis = new Set<Element>();

const prevenir = (element: Element, ...types: string[]) => {
  for (const type of types) element.dispatchEvent(new Event(type, { bubbles: true }));
};

/** The members of Playwright's locator that journeys without a browser use, with the same meaning. */
export class Locator {
  constructor(
    readonly page: Page,
    private readonly nom: string,
    readonly trouver: () => Element[],
  ) {}

  /**
   * Nothing is searched yet. The name grows with each step, as in `button "Oui" [0]`, and serves
   * the error messages.
   */
  private puis(nom: string, choisir: (elements: Element[]) => Element[]) {
    return new Locator(this.page, `${this.nom} ${nom}`.trim(), () => choisir(this.trouver()));
  }

  /**
   * Parents may be nested and find the same element twice. The set keeps one of it, or `attendre`
   * would take it for two.
   */
  private chercher(nom: string, css: string, isBon: (element: Element) => boolean = () => true) {
    return this.puis(nom, (elements) => [
      ...new Set(elements.flatMap((element) => [...element.querySelectorAll(css)]).filter(isBon)),
    ]);
  }

  /**
   * An explicit role outweighs the native one: `<button role="switch">` is found as a switch and
   * not as a button. The empty default name fits every element.
   */
  readonly getByRole = (role: string, { name = '', exact, level, includeHidden }: Nom = {}) => {
    if (!ROLES[role]) throw new Error(`${role} needs a browser`);
    return this.chercher(
      `${role} "${name}"`,
      `[role=${role}], ${ROLES[role]}`,
      (element) =>
        (element.getAttribute('role') ?? role) === role &&
        (includeHidden || (isVu(element) && !element.closest('[aria-hidden=true]'))) &&
        (!level || element.matches(`h${level}`)) &&
        correspond(nommer(element), name, exact),
    );
  };

  readonly getByLabel = (label: Texte, { exact }: Nom = {}) =>
    this.chercher(`"${label}"`, 'input, select, textarea, [aria-label], [aria-labelledby]', (element) =>
      correspond(nommer(element), label, exact),
    );

  /**
   * Only the innermost element counts: in `<p><b>Oui</b></p>` the text is found in `b`, not in
   * `p`.
   */
  readonly getByText = (texte: Texte, { exact }: Nom = {}) => {
    const isDit = (element: Element) => correspond(element.textContent, texte, exact);
    return this.chercher(`"${texte}"`, 'body *', (element) => isDit(element) && ![...element.children].some(isDit));
  };

  readonly locator = (css: string) =>
    css === '..'
      ? this.puis(css, (elements) => elements.flatMap(({ parentElement }) => parentElement ?? []))
      : this.chercher(css, css);

  /**
   * `has` is searched from its own root, not from the element, and an element that is itself among
   * the finds counts as containing it.
   */
  filter({ hasText = '', hasNotText, visible, has }: Filtre) {
    return this.puis(`with "${hasText}"`, (elements) =>
      elements.filter(
        (element) =>
          correspond(element.textContent, hasText) &&
          (hasNotText === undefined || !correspond(element.textContent, hasNotText)) &&
          (visible === undefined || isVu(element) === visible) &&
          (!has || has.trouver().some((autre) => element.contains(autre))),
      ),
    );
  }

  /**
   * For -1 the end would be 0 and the slice empty; `undefined` lets it run to the end and take the
   * last one. `nth(2)` is `slice(2, 3)`.
   */
  readonly nth = (n: number) => this.puis(`[${n}]`, (elements) => elements.slice(n, n + 1 || undefined));
  readonly first = () => this.nth(0);
  readonly last = () => this.nth(-1);

  /**
   * What both find is kept once, and the whole is put in document order, so that `first` means the
   * same as on any other locator.
   */
  or(autre: Locator) {
    const suit = (a: Element, b: Element) => a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_PRECEDING;
    return this.puis(`or ${autre}`, (elements) =>
      [...new Set([...elements, ...autre.trouver()])].sort((a, b) => (suit(a, b) ? 1 : -1)),
    );
  }
  and(autre: Locator) {
    return this.puis(`and ${autre}`, (elements) => elements.filter((element) => autre.trouver().includes(element)));
  }

  async all() {
    await this.page.calme();
    return this.trouver().map((_, n) => this.nth(n));
  }
  async count() {
    await this.page.calme();
    return this.trouver().length;
  }
  async innerText() {
    return lireVu(await this.attendre()).trim();
  }
  async inputValue() {
    return ((await this.attendre()) as HTMLInputElement).value;
  }
  async getAttribute(nom: string) {
    return (await this.attendre()).getAttribute(nom);
  }
  async isVisible() {
    await this.page.calme();
    return this.trouver().some(isVu);
  }
  async evaluate<T>(run: (element: HTMLElement) => T) {
    return evaluer(run, await this.attendre());
  }
  async evaluateAll<T>(run: (elements: Element[]) => T) {
    await this.page.calme();
    return evaluer(run, this.trouver());
  }
  async waitFor({ state = 'visible' }: { state?: 'attached' | 'visible' } = {}) {
    await this.attendre(state === 'visible' ? isVu : undefined);
  }

  /** The one that is there, once it is. */
  private async attendre(isPret: (element: Element) => boolean = () => true, { timeout = 20_000 } = {}) {
    // Time is counted in looks, not by a clock, so even a timeout of 0 looks once.
    for (let regards = 0; regards * PAUSE <= timeout; regards++) {
      await this.page.regarder(regards);
      const [element, autre] = this.trouver();
      // Two matches fail at once, without waiting for one of them to go.
      if (autre) throw new Error(`${this} is there more than once: ${this.page}`);
      if (element && isPret(element)) return element as HTMLElement;
    }
    throw new Error(`${this} is missing: ${this.page}`);
  }

  private async agir(act: (element: HTMLElement) => void, options?: { timeout: number }) {
    // A hidden or disabled element is waited for, not acted on.
    const element = await this.attendre((un) => isVu(un) && !un.matches(':disabled'), options);
    const quitte = document.activeElement;
    // The field that is left sends its `change` before the focus moves and before the action.
    // `delete` is true only for one typed into, so it is sent once.
    if (quitte && quitte !== element && saisis.delete(quitte)) prevenir(quitte, 'change');
    prevenir(element, 'pointerdown');
    // A click on a `span` in a button gives the focus to the button.
    element.closest<HTMLElement>('a, button, input, select, textarea, summary')?.focus();
    prevenir(element, 'pointerup');
    act(element);
    await this.page.calme();
  }

  readonly click = (options?: { timeout: number }) => this.agir((element) => element.click(), options);
  /**
   * One already checked is left alone, since a click would uncheck a checkbox.
   */
  readonly check = () => this.agir((element) => element.matches(':checked') || element.click());
  readonly focus = () => this.agir(() => undefined);
  /** Changes nothing where another one has the focus. */
  async blur() {
    const element = await this.attendre();
    if (saisis.delete(element)) prevenir(element, 'change');
    element.blur();
    await this.page.calme();
  }
  readonly uncheck = () => this.agir((element) => element.matches(':checked') && element.click());
  readonly fill = (valeur: string) =>
    this.agir((element) => {
      // A value set by script sends no event, so `input` is sent by hand. The `change` waits until
      // the field is left.
      (element as HTMLInputElement).value = valeur;
      prevenir(element, 'input');
      saisis.add(element);
    });
  readonly selectOption = (choix: string | { index: number }) =>
    this.agir((element) => {
      const liste = element as HTMLSelectElement;
      const isChoisie = (option: HTMLOptionElement) => [option.value, lire(option)].includes(choix as string);
      // A string may be the value or the text of an option. With no match, or an index past the
      // end, the list reads -1 and the next line throws.
      liste.selectedIndex = typeof choix === 'object' ? choix.index : [...liste.options].findIndex(isChoisie);
      if (liste.selectedIndex < 0) throw new Error(`${this} has no ${choix}`);
      prevenir(element, 'input', 'change');
    });
  async setInputFiles(fichiers: Fichier | Fichier[]) {
    const element = await this.attendre();
    const value = [fichiers]
      .flat()
      .map(({ name, mimeType: type, buffer }) => new File([new Uint8Array(buffer)], name, { type }));
    // The array stands on the element itself, in front of the browser's own `files`, which takes
    // only a `FileList`. It is configurable so that a second call can replace it.
    Object.defineProperty(element, 'files', { configurable: true, value });
    prevenir(element, 'change');
    await this.page.calme();
  }

  toString() {
    return this.nom;
  }
}
