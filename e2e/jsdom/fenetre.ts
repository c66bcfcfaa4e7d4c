/** An application listens to its window and document for as long as they live: here the next one has the same. */
const ecoutes: (() => void)[] = [];
for (const cible of [window, document] as EventTarget[]) {
  const ecouter = cible.addEventListener.bind(cible);
  cible.addEventListener = (...ecoute: Parameters<typeof ecouter>) => {
    ecouter(...ecoute);
    ecoutes.push(() => cible.removeEventListener(...ecoute));
  };
}

export function oublierEcoutes() {
  for (const finir of ecoutes.splice(0)) finir();
}

const rien = () => undefined;

/** Nothing is drawn: all is in sight, and has no size. */
class Regard {
  constructor(private readonly voir: (vus: { isIntersecting: boolean }[]) => void) {}
  observe() {
    queueMicrotask(() => this.voir([{ isIntersecting: true }]));
  }
  readonly disconnect = rien;
}
class Taille {
  readonly observe = rien;
  readonly disconnect = rien;
}

/** What a browser has, and this window lacks. */
export function completerFenetre() {
  Object.assign(globalThis, {
    IntersectionObserver: Regard,
    ResizeObserver: Taille,
    matchMedia: () => Object.assign(new EventTarget(), { matches: false, addListener: rien, removeListener: rien }),
    scrollTo: rien,
  });
  Element.prototype.scrollIntoView = rien;
  document.elementFromPoint = () => null;
  Object.defineProperty(HTMLElement.prototype, 'innerText', {
    get(this: HTMLElement) {
      return this.textContent;
    },
  });
}
