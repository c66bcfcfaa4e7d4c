import { cacheNames, type RouteHandlerCallback, setCacheNameDetails } from 'workbox-core';
import { getCacheKeyForURL, matchPrecache, precacheAndRoute, type PrecacheEntry } from 'workbox-precaching';
import { registerRoute, setCatchHandler } from 'workbox-routing';
import { NetworkFirst, NetworkOnly, StaleWhileRevalidate } from 'workbox-strategies';

/** Empty when the back end answers on the site of the page. */
declare const VEK_BACK_END: string;
declare const self: ServiceWorkerGlobalScope & { __WB_MANIFEST: PrecacheEntry[] };

const FALLBACK_HTML_URL = '/offline.html';
const PAGE = '/index.html';
const SETTINGS = '/settings.js';
const IMAGES = 'images';
const THEME = 'runtime';
const TRANSLATIONS = 'translations';

const under =
  (...prefixes: string[]) =>
  ({ url }: { url: URL }) =>
    prefixes.some((prefix) => url.pathname.startsWith(prefix));

/** Saver data and the keypad are never kept. */
const isPrivate = under('/api/', '/public/virtualKeyboard');

setCacheNameDetails({ prefix: 'vek', suffix: '', precache: 'precache', runtime: 'runtime', googleAnalytics: 'google' });

/**
 * Answers at once with the kept file, and renews it for the next visit. So a site can change its settings, and its policy,
 * which stands in the headers of the page.
 */
const keptThenRenewed =
  (url: string): RouteHandlerCallback =>
  async ({ event }) => {
    const kept = await matchPrecache(url);
    if (!kept) return fetch(url);
    (event as ExtendableEvent).waitUntil(renew(url, kept.clone()).catch(() => undefined));
    return kept;
  };

async function renew(url: string, kept: Response) {
  const now = await fetch(url, { cache: 'no-cache' });
  if (!now.ok || now.redirected) return;
  // The page of another version names scripts that come with their own worker.
  if (url === PAGE && (await now.clone().text()) !== (await kept.text())) return;
  await (await caches.open(cacheNames.precache)).put(getCacheKeyForURL(url)!, now);
}

registerRoute(({ url }) => url.origin === location.origin && url.pathname === SETTINGS, keptThenRenewed(SETTINGS));
// Only the exact addresses of the list: which page answers "/" is decided below.
precacheAndRoute(self.__WB_MANIFEST, { directoryIndex: '', cleanURLs: false });

const host = keptThenRenewed(PAGE);
const navigation = new NetworkOnly({ plugins: [{ handlerDidError: () => matchPrecache(FALLBACK_HTML_URL) }] });
registerRoute(
  ({ request }) => request.mode === 'navigate',
  (options) => (options.url.pathname === '/' && !options.url.hash ? host(options) : navigation.handle(options)),
);

registerRoute(under('/hit.xiti'), new NetworkOnly({ plugins: [{ handlerDidError: async () => new Response() }] }));
registerRoute(
  ({ request, url }) => (request.destination === 'image' || url.pathname.endsWith('.ico')) && !isPrivate({ url }),
  new StaleWhileRevalidate({ cacheName: IMAGES }),
);
registerRoute(under('/public/theme'), new StaleWhileRevalidate({ cacheName: THEME }));
registerRoute(under('/public/resource/image'), new StaleWhileRevalidate({ cacheName: IMAGES }));
registerRoute(under('/public/translations'), new NetworkFirst({ cacheName: TRANSLATIONS }));
registerRoute(under('/api/', '/public/'), new NetworkOnly());

setCatchHandler(async ({ request }) => {
  if (!navigator.onLine) console.log('OFFLINE');
  return (await matchPrecache(request)) ?? Response.error();
});

self.addEventListener('install', () => console.log('SW: INSTALLING'));

self.addEventListener('activate', (event) => {
  console.log('SW: ACTIVATING');
  // Files that could not be fetched now are kept when a page asks for them.
  event.waitUntil(
    keepFirstScreen()
      .catch(() => undefined)
      .then(() => self.clients.claim()),
  );
});

self.addEventListener('message', ({ data }) => {
  if (data?.type === 'SKIP_WAITING') self.skipWaiting();
});

/** Keeps the files that a page needs to speak French in its edition's colours without a network. */
async function keepFirstScreen() {
  const [translations, theme] = await Promise.all([caches.open(TRANSLATIONS), caches.open(THEME)]);
  await Promise.all([
    translations.add(`${VEK_BACK_END}/public/translations/fr-FR/default`),
    theme.add(`${VEK_BACK_END}/public/theme`),
  ]);
}
