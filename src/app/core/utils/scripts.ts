declare global {
  interface Window {
    /** The video player's own start, once its script is there. */
    bc?: (target: Element | string) => void;
  }
}

const scripts = new Map<string, Promise<void>>();

/** Loads an outside script once for the life of the page; fails when it can't be had, and may then be tried again. */
export function loadScript(src: string, attributes: Record<string, string> = {}): Promise<void> {
  const known = scripts.get(src);
  if (known) return known;
  // Scripts run in the order in which they are asked for.
  const script = Object.assign(document.createElement('script'), { src, async: false });
  for (const [name, value] of Object.entries(attributes)) script.setAttribute(name, value);
  const loading = append(script);
  scripts.set(src, loading);
  loading.catch(() => scripts.delete(src));
  return loading;
}

function append(element: HTMLScriptElement | HTMLLinkElement): Promise<void> {
  return new Promise((resolve, reject) => {
    element.onload = () => resolve();
    element.onerror = () => {
      element.remove();
      reject(new Error(`Not loaded: ${element.outerHTML}`));
    };
    document.head.append(element);
  });
}

/** Loads the video player, which sets up the videos of the page; one that comes later is given to it. */
export function getScript(src: string, target: Element | string) {
  if (scripts.has(src)) window.bc?.(target);
  else loadScript(src).catch(() => undefined);
}

/** The scripts of the embedded card form; the first takes the public key. */
export const getScriptTessaroCb = (src: string, publicKey: string) =>
  loadScript(src, publicKey ? { 'kr-public-key': publicKey } : {});

export const getLinkTessaroCb = (href: string) =>
  append(Object.assign(document.createElement('link'), { rel: 'stylesheet', href }));

/** A part of the application itself did not arrive. The browser asks for it again only after a reload. */
export const isScriptFailure = (error: unknown) =>
  error instanceof Error && /dynamically imported module|importing a module script|loading css/i.test(error.message);
