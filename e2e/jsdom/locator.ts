import { type Page, PAUSE } from './page.ts';

export type Texte = string | RegExp;
interface Nom {
  name?: Texte;
  exact?: boolean;
  level?: number;
  includeHidden?: boolean;
}

export const lire = ({ textContent }: Node) => (textContent ?? '').replace(/\s+/g, ' ').trim();
export const correspond = (lu: string, voulu: Texte, exact = false) =>
  voulu instanceof RegExp
    ? voulu.test(lu)
    : exact
      ? lu === voulu
      : lu.toLowerCase().includes(voulu.replace(/\s+/g, ' ').toLowerCase());

/** What has a role by itself. */
const ROLES: Record<string, string> = {
  button: 'button',
  radio: '[type=radio]',
  checkbox: '[type=checkbox]',
  heading: 'h1, h2, h3, h4',
  group: 'fieldset',
};

export const isVu = (element: Element) =>
  element.isConnected && !element.closest('[hidden], details:not([open]) > :not(summary)');

/** What a screen reader calls it. */
function nommer(element: Element): string {
  const ids = element.getAttribute('aria-labelledby')?.split(' ');
  const labels = ids?.map((id) => document.getElementById(id)!) ?? [...((element as HTMLInputElement).labels ?? [])];
  const noms = labels.length ? labels : [element.querySelector('legend') ?? element];
  return element.getAttribute('aria-label') ?? noms.map(dire).join(' ').replace(/\s+/g, ' ').trim();
}

function dire(node: Node): string {
  if (!(node instanceof Element)) return node.nodeType === Node.TEXT_NODE ? node.textContent! : '';
  if (node.matches('[aria-hidden=true], [hidden]')) return '';
  return node.getAttribute('aria-label') ?? node.getAttribute('alt') ?? [...node.childNodes].map(dire).join('');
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

  private puis(nom: string, choisir: (elements: Element[]) => Element[]) {
    return new Locator(this.page, `${this.nom} ${nom}`.trim(), () => choisir(this.trouver()));
  }

  private chercher(nom: string, css: string, isBon: (element: Element) => boolean = () => true) {
    return this.puis(nom, (elements) => [
      ...new Set(elements.flatMap((element) => [...element.querySelectorAll(css)]).filter(isBon)),
    ]);
  }

  readonly getByRole = (role: string, { name = '', exact, level, includeHidden }: Nom = {}) =>
    this.chercher(
      `${role} "${name}"`,
      [`[role=${role}]`, ROLES[role] ?? []].flat().join(),
      (element) =>
        (element.getAttribute('role') ?? role) === role &&
        (includeHidden || (isVu(element) && !element.closest('[aria-hidden=true]'))) &&
        (!level || element.matches(`h${level}`)) &&
        correspond(nommer(element), name, exact),
    );

  readonly getByLabel = (label: Texte, { exact }: Nom = {}) =>
    this.chercher(`"${label}"`, 'input, select, textarea, [aria-label], [aria-labelledby]', (element) =>
      correspond(nommer(element), label, exact),
    );

  readonly getByText = (texte: Texte, { exact }: Nom = {}) => {
    const isDit = (element: Element) => correspond(lire(element), texte, exact);
    return this.chercher(`"${texte}"`, 'body *', (element) => isDit(element) && ![...element.children].some(isDit));
  };

  readonly locator = (css: string) =>
    css === '..'
      ? this.puis(css, (elements) => elements.flatMap(({ parentElement }) => parentElement ?? []))
      : this.chercher(css, css);

  filter({ hasText = '', visible }: { hasText?: Texte; visible?: boolean }) {
    return this.puis(`with "${hasText}"`, (elements) =>
      elements.filter(
        (element) => correspond(lire(element), hasText) && (visible === undefined || isVu(element) === visible),
      ),
    );
  }

  readonly nth = (n: number) => this.puis(`[${n}]`, (elements) => elements.slice(n, n + 1 || undefined));
  readonly first = () => this.nth(0);
  readonly last = () => this.nth(-1);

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
  async isVisible() {
    await this.page.calme();
    return this.trouver().some(isVu);
  }
  async evaluate<T>(run: (element: HTMLElement) => T) {
    return run(await this.attendre());
  }
  async waitFor() {
    await this.attendre(isVu);
  }

  /** The one that is there, once it is. */
  private async attendre(isPret: (element: Element) => boolean = () => true, { timeout = 20_000 } = {}) {
    for (let attente = 0; attente <= timeout; attente += PAUSE) {
      await this.page.calme(attente ? PAUSE : undefined);
      const [element, autre] = this.trouver();
      if (autre) throw new Error(`${this} is there more than once: ${this.page}`);
      if (element && isPret(element)) return element as HTMLElement;
    }
    throw new Error(`${this} is missing: ${this.page}`);
  }

  private async agir(act: (element: HTMLElement) => void, options?: { timeout: number }) {
    const element = await this.attendre((un) => isVu(un) && !un.matches(':disabled'), options);
    const quitte = document.activeElement;
    if (quitte && quitte !== element && saisis.delete(quitte)) prevenir(quitte, 'change');
    prevenir(element, 'pointerdown');
    element.closest<HTMLElement>('a, button, input, select, textarea, summary')?.focus();
    act(element);
    await this.page.calme();
  }

  readonly click = (options?: { timeout: number }) => this.agir((element) => element.click(), options);
  readonly check = () => this.agir((element) => element.matches(':checked') || element.click());
  readonly fill = (valeur: string) =>
    this.agir((element) => {
      (element as HTMLInputElement).value = valeur;
      prevenir(element, 'input');
      saisis.add(element);
    });
  readonly selectOption = (choix: string | { index: number }) =>
    this.agir((element) => {
      const liste = element as HTMLSelectElement;
      const isChoisie = (option: HTMLOptionElement) => [option.value, lire(option)].includes(choix as string);
      liste.selectedIndex = typeof choix === 'object' ? choix.index : [...liste.options].findIndex(isChoisie);
      if (liste.selectedIndex < 0) throw new Error(`${this} has no ${choix}`);
      prevenir(element, 'input', 'change');
    });
  async setInputFiles({ name, mimeType: type, buffer }: { name: string; mimeType: string; buffer: Buffer }) {
    const element = await this.attendre();
    const value = [new File([new Uint8Array(buffer)], name, { type })];
    Object.defineProperty(element, 'files', { configurable: true, value });
    prevenir(element, 'change');
    await this.page.calme();
  }

  toString() {
    return this.nom;
  }
}
