import { environment } from '@env';
import { followVersions } from './service-worker';

const page = (file: string) => new Response(`<script src="${file}" type="module"></script>`);

afterEach(() => {
  Object.assign(environment, { production: false });
  vi.unstubAllGlobals();
  document.head.querySelector('[data-essai]')?.remove();
});

test.each([
  ['its own version, which takes over', () => page('main-ABCDEFGH.js'), { told: 0, taken: 1 }],
  ['another version', () => page('main-12345678.js'), { told: 1, taken: 0 }],
  ['an error, which says nothing', () => new Response('Bad Gateway', { status: 502 }), { told: 0, taken: 0 }],
  ['the login of a station, which says nothing', () => new Response('<h1>Wi-Fi</h1>'), { told: 0, taken: 0 }],
  ['nothing', () => Promise.reject(new TypeError()), { told: 0, taken: 0 }],
])('a page whose site answers %s', async (_, answer, expected) => {
  Object.assign(environment, { production: true, name: 'web' });
  const script = Object.assign(document.createElement('link'), { rel: 'preload' });
  script.setAttribute('href', 'main-ABCDEFGH.js');
  script.dataset['essai'] = '';
  document.head.append(script);
  const [tell, postMessage] = [vi.fn(), vi.fn()];
  const [update, addEventListener] = [async () => undefined, () => undefined];
  const register = async () => ({ waiting: { postMessage }, update, addEventListener });
  vi.stubGlobal('navigator', { serviceWorker: { register } });
  vi.stubGlobal('fetch', async () => answer());
  await followVersions(tell);
  expect({ told: tell.mock.calls.length, taken: postMessage.mock.calls.length }).toEqual(expected);
});
