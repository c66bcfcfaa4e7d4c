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
/** Milliseconds without an answer after which the kept page opens. */
const SILENCE = 5_000;
const silence = () => new Promise<void>((resolve) => setTimeout(resolve, SILENCE));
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

/** A site can change its settings without a new version, and its policy, which stands in the headers of the page. */
async function renew(url: string, now: Response) {
  const kept = await matchPrecache(url);
  if (!now.ok || now.redirected || !kept) return;
  // The page of another version names scripts that come with their own worker.
  if (url === PAGE && (await now.clone().text()) !== (await kept.text())) return;
  await (await caches.open(cacheNames.precache)).put(getCacheKeyForURL(url)!, now);
}

/** Answers at once with the kept settings, and renews them for the next visit. */
const getSettings: RouteHandlerCallback = async ({ event }) => {
  const now = fetch(SETTINGS, { cache: 'no-cache' });
  const renewed = now.then((answer) => renew(SETTINGS, answer.clone()));
  (event as ExtendableEvent).waitUntil(renewed.catch(() => undefined));
  const kept = await matchPrecache(SETTINGS);
  // A proxy may have answered a page of its own in their place.
  return kept?.headers.get('Content-Type')?.includes('javascript') ? kept : now;
};

/** An office's filter, or a public network, may ask for a click or a login on a page of its own. */
const FILTRES = [403, 451, 511];

/** A site that is closed for a while says until when, on a page of its own. */
const isAnnonce = ({ status, headers }: Response) => status === 503 && headers.has('Retry-After');

/**
 * Each load brings the version that stands on the site. The kept one is for a site that answers an error, is silent, or
 * can't be reached: then only the bare address opens it.
 */
const getPage: RouteHandlerCallback = async ({ event, request, url }) => {
  const site = fetch(request);
  let kept = PAGE;
  const answer = await Promise.race([site.catch(() => void (kept = url.hash ? FALLBACK_HTML_URL : PAGE)), silence()]);
  const isShown =
    answer && (answer.ok || answer.type === 'opaqueredirect' || FILTRES.includes(answer.status) || isAnnonce(answer));
  if (!isShown) return (await matchPrecache(kept)) ?? site;
  (event as ExtendableEvent).waitUntil(renew(PAGE, answer.clone()).catch(() => undefined));
  return answer;
};

registerRoute(({ url }) => url.origin === location.origin && url.pathname === SETTINGS, getSettings);
registerRoute(({ request, url }) => request.mode === 'navigate' && ['/', PAGE].includes(url.pathname), getPage);
// Only the exact addresses of the list.
precacheAndRoute(self.__WB_MANIFEST, { directoryIndex: '', cleanURLs: false });
registerRoute(
  ({ request }) => request.mode === 'navigate',
  new NetworkOnly({ plugins: [{ handlerDidError: () => matchPrecache(FALLBACK_HTML_URL) }] }),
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
  // Until this has ended no page loads. Files that could not be fetched now are kept when a page asks for them.
  event.waitUntil(
    Promise.race([keepFirstScreen(), silence()])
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
