import { isVrai, lireVu } from './style.ts';

const arrivees: (() => void)[] = [];
/** Ahead of the application, which keeps some moves to itself. */
window.addEventListener('popstate', () => arrivees.splice(0).forEach((suite) => suite()), true);

const { setTimeout } = globalThis;
/** The next move in the history has come about, or leads nowhere. */
export const arriver = () =>
  new Promise<void>((suite) => {
    arrivees.push(suite);
    setTimeout(suite, 100);
  });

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

class Media extends EventTarget {
  constructor(private readonly media: string) {
    super();
    addEventListener('resize', () => this.dispatchEvent(new Event('change')));
  }
  get matches() {
    return isVrai(this.media);
  }
  readonly addListener = rien;
  readonly removeListener = rien;
}

/** Whatever it is asked to draw, it draws nothing. */
const prendrePinceau = (canvas: HTMLCanvasElement) =>
  new Proxy({ canvas } as never, { get: (pinceau, nom) => pinceau[nom] ?? (() => ({ width: 0, addColorStop: rien })) });

/** What a browser has, and this window lacks. */
export function completerFenetre() {
  Object.assign(globalThis, {
    IntersectionObserver: Regard,
    ResizeObserver: Taille,
    matchMedia: (media: string) => new Media(media),
  });
  Element.prototype.scrollIntoView = rien;
  document.elementFromPoint = () => null;
  HTMLCanvasElement.prototype.getContext = function () {
    return prendrePinceau(this);
  };
  Object.defineProperty(HTMLElement.prototype, 'innerText', {
    get(this: HTMLElement) {
      return lireVu(this);
    },
  });
}
