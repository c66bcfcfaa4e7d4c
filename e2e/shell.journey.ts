import { appendFileSync, cpSync, globSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer as createHttpServer } from 'node:http';
import { SourceMap } from 'node:module';
import type { Page } from '@playwright/test';
import type { onSendHookHandler } from 'fastify';
import { createServer } from '../demo-backend/server.ts';
import { serveSite } from '../demo-backend/site/site.ts';
import { SITE } from '../tools/site.ts';
import {
  expect,
  expectAccessible,
  expectReadable,
  goOn,
  logIn,
  logInTo,
  logInAs,
  reloadAndStay,
  retenir,
  test,
  typeOnKeypad,
} from './support.ts';

const loginField = (page: Page) => page.getByLabel('Identifiant', { exact: true });

/** A site of one journey's own, which can be cut off and changed, as what stands on the way can change its answers. */
async function openSite(folder = SITE, port = 0, change?: onSendHookHandler) {
  const { app } = await createServer();
  serveSite(app, folder);
  if (change) app.addHook('onSend', change);
  const address = await app.listen({ port, host: '127.0.0.1' });
  const reopen = (change?: onSendHookHandler) => openSite(folder, Number(new URL(address).port), change);
  return { address, close: () => app.close(), reopen };
}

/** An office's filter has a page of its own at these addresses. */
const filtrer =
  (adresse: RegExp, status: number): onSendHookHandler =>
  (request, reply, payload, done) => {
    if (!adresse.test(request.url)) return done(null, payload);
    for (const name of ['Content-Length', 'Content-Encoding']) reply.removeHeader(name);
    reply.code(status).headers({ 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' });
    if (status === 503) reply.header('Retry-After', '7200');
    done(null, '<h1>Accès filtré</h1>');
  };

const WORKER = 'vek-worker.js';

/** Puts a version in the place of another, whose files with a hash stay. Its service worker can come later. */
function release(folder: string, version: number, isWithWorker = true) {
  cpSync(`${SITE}/assets`, `${folder}/assets`, { recursive: true });
  const name = (text: string) =>
    text
      .replace(/-[\w-]([\w-]{7}\.(js|css))/g, `-${version}$1`)
      .replace(/"[\da-f]{64}"/g, `"${version}"`)
      // The sums are those of the former names.
      .replace(/integrity:"sha256-[^"]+"/g, '');
  for (const file of globSync('*.{js,css,html}', { cwd: SITE, exclude: isWithWorker ? [] : [WORKER] })) {
    writeFileSync(`${folder}/${name(file)}`, name(readFileSync(`${SITE}/${file}`, 'utf8')));
  }
}

/** The versions that the scripts of a page are of; one that names none counts by itself. */
const getVersions = (page: Page) =>
  page.evaluate(() => {
    const scripts = performance.getEntriesByType('resource').filter(({ name }) => /(?<!\/settings)\.js$/.test(name));
    return [...new Set(scripts.map(({ name }) => Number(/-(\d)[\w-]{7}\.js$/.exec(name)?.[1]) || name))];
  });

async function visit(page: Page, address: string) {
  await page.goto(address);
  await expect(loginField(page)).toBeVisible();
  await page.waitForFunction(() => navigator.serviceWorker.controller);
}

test.describe('after a first visit', () => {
  test.use({ serviceWorkers: 'allow' });

  test('a saver logs in, reads a plan, reloads, and leaves nothing behind', async ({ page, demo, site }) => {
    await visit(page, site);
    await logInAs(page, demo);
    await page.getByRole('link', { name: /PEE Ateliers du Lac/ }).click();
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('PEE');
    await reloadAndStay(page);
    await expect(page.getByRole('link', { name: 'Monétaire' })).toBeVisible();
    await expectReadable(page);
    await page.goto('/#/logout');
    await expect(loginField(page)).toHaveValue('');
    const kept = await page.evaluate(async () => {
      const opened = await Promise.all((await caches.keys()).map((name) => caches.open(name)));
      return (await Promise.all(opened.map((cache) => cache.keys()))).flat().map(({ url }) => new URL(url).pathname);
    });
    expect(kept.filter((path) => path.startsWith('/api/'))).toEqual([]);
  });

  test("the first page after a day of the demo has that day's clock", async ({ page, demo, site }) => {
    await visit(page, site);
    const jour = await demo.jour({ jours: 7 });
    await visit(page, site);
    expect(await page.evaluate(() => new Date().toLocaleDateString('sv-SE'))).toBe(jour);
  });

  test('without a network a logout leaves nothing of the saver', async ({ page, site, context }) => {
    await visit(page, site);
    await logIn(page);
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
    await context.setOffline(true);
    await page.evaluate(() => (location.hash = '#/logout'));
    await expect(loginField(page)).toBeVisible();
    expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage }))).not.toContain('12345678');
  });

  test('a site out of reach shows the offline page, which opens again by itself, or when it is asked to', async ({
    page,
    context,
  }) => {
    const site = await openSite();
    await visit(page, site.address);
    await site.close();
    await page.goto('about:blank');
    await page.goto(`${site.address}/#/connexion`);
    await expect(page.getByRole('alert')).toContainText('Pas de connexion internet');
    await expect(page.locator('#store-links')).toBeHidden();
    await expectAccessible(page);

    const questions: string[] = [];
    page.on('dialog', async (dialog) => {
      questions.push(dialog.message());
      await (questions.length === 1 ? dialog.dismiss() : dialog.accept());
    });
    const backOnline = async () => {
      await context.setOffline(true);
      await context.setOffline(false);
    };
    const setHidden = (isHidden: boolean) =>
      page.evaluate((isHidden) => {
        Object.defineProperty(document, 'hidden', { configurable: true, value: isHidden });
        document.dispatchEvent(new Event('visibilitychange'));
      }, isHidden);
    // In a tab that nobody sees the browser answers for the saver.
    await setHidden(true);
    await backOnline();
    expect(questions).toEqual([]);
    await setHidden(false);
    await expect.poll(() => questions.length).toBe(1);
    const reloaded = page.waitForEvent('load');
    await backOnline();
    await reloaded;
    expect(questions).toEqual(Array(2).fill('Continuer en mode connecté? / Continue online?'));
    await expect(page.getByRole('alert')).toBeVisible();
    let again = await site.reopen();
    await expect(loginField(page)).toBeEnabled();

    await again.close();
    await page.reload();
    questions.length = 0;
    await backOnline();
    await expect.poll(() => questions.length).toBe(1);
    again = await site.reopen();
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect(loginField(page)).toBeEnabled();
    await again.close();
  });

  test('what a site sets anew holds from the next visit on, also without a network', async ({ page }, testInfo) => {
    const folder = testInfo.outputPath('site');
    cpSync(SITE, folder, { recursive: true });
    const former = await openSite(folder);
    await visit(page, former.address);
    await former.close();

    appendFileSync(`${folder}/settings.js`, 'settings.quietHosts = ["neuf"];');
    const policy = "default-src 'self' https://neuf.example; style-src 'self' 'unsafe-inline'; img-src 'self' data:";
    const site = await former.reopen((_request, reply, _payload, done) => {
      reply.header('Content-Security-Policy', policy);
      done();
    });
    const open = async () => {
      const answer = await page.goto(site.address);
      await expect(loginField(page)).toBeVisible();
      return [answer!.headers()['content-security-policy'], await page.evaluate('settings.quietHosts[0]')];
    };
    await expect(async () => expect(await open()).toEqual([policy, 'neuf'])).toPass();
    await site.close();
    await page.goto(site.address);
    await expect(page.getByRole('alert')).toContainText('Service indisponible');
    expect(await page.evaluate('settings.quietHosts[0]')).toBe('neuf');
  });

  test('the bare address opens from the cache, which holds nothing private', async ({ page }) => {
    const site = await openSite();
    await visit(page, site.address);
    await page.evaluate(async () => {
      for (const src of ['/public/virtualKeyboard', '/assets/images/logo_pel.png']) {
        const image = Object.assign(new Image(), { src });
        await image.decode().catch(() => undefined);
      }
    });
    const kept = () =>
      page.evaluate(async () => {
        const cache = await caches.open('images');
        return (await cache.keys()).map(({ url }) => new URL(url).pathname);
      });
    // A file is kept after it was shown.
    await expect.poll(kept).toContain('/assets/images/logo_pel.png');
    expect(await kept()).not.toContain('/public/virtualKeyboard');

    await site.close();
    await page.goto('about:blank');
    await page.goto(site.address);
    await expect(page.getByRole('alert')).toContainText('Service indisponible');
    await expect(page.getByRole('link', { name: 'Mentions légales' })).toBeVisible();
    expect(await page.evaluate(async () => (await fetch('/hit.xiti?s=1')).status)).toBe(200);
  });

  test('each load brings the version that stands on the site, and only a page of another one is told', async ({
    page,
    context,
  }, testInfo) => {
    const folder = testInfo.outputPath('site');
    release(folder, 1);
    const site = await openSite(folder);
    await visit(page, site.address);
    const old = await context.newPage();
    const offer = (on: Page) => on.getByRole('status').filter({ hasText: 'version' });
    const isOnTheWay = async () => {
      const { installing, waiting, active } = await navigator.serviceWorker.ready;
      return !!(installing ?? waiting) || active?.state !== 'activated';
    };
    // Also the way back to a former version.
    for (const version of [2, 1]) {
      await old.goto(site.address);
      await expect(loginField(old)).toBeVisible();
      release(folder, version, false);
      // The former version had other texts.
      await page.evaluate(() => {
        const kept = JSON.parse(sessionStorage['lexivo_fr-FR-connexion']);
        sessionStorage['lexivo_fr-FR-connexion'] = JSON.stringify({ ...kept, ui: {}, connexion: {} });
      });
      for (const address of ['/', '/#/connexion', '/index.html']) {
        await page.goto('about:blank');
        await page.goto(site.address + address);
        await expect(page.getByRole('button', { name: 'Identifiant oublié' })).toBeVisible();
        expect(await getVersions(page), address).toEqual([version]);
      }
      await old.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
      await expect(offer(old)).toBeVisible();
      expect(await getVersions(old)).toEqual([3 - version]);
      const reloaded = old.waitForEvent('load');
      await offer(old).getByRole('button', { name: 'Actualiser' }).click();
      await reloaded;
      await expect(loginField(old)).toBeVisible();
      expect(await getVersions(old)).toEqual([version]);
      await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
      for (const current of [old, page]) await expect(offer(current)).toBeHidden();

      // Chromium never ends a load that meets this moment while a test tool holds the workers, as it does otherwise.
      release(folder, version);
      await page.evaluate(async () => void (await (await navigator.serviceWorker.ready).update()));
      await expect.poll(() => page.evaluate(isOnTheWay)).toBe(false);
    }
    await site.close();
    await page.goto(site.address);
    await expect(page.getByRole('alert')).toBeVisible();
    expect(await getVersions(page), 'without the site').toEqual([1]);
  });

  test('the new version that a page offers opens, though the site is silent by then', async ({ page }, testInfo) => {
    const folder = testInfo.outputPath('site');
    release(folder, 1);
    const site = await openSite(folder);
    await visit(page, site.address);
    release(folder, 2);
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    const offer = page.getByRole('button', { name: 'Actualiser' });
    await expect(offer).toBeVisible();
    await site.close();
    const silent = await site.reopen((request, _reply, payload, done) => request.url === '/' || done(null, payload));
    const reloaded = page.waitForEvent('load');
    await offer.click();
    await reloaded;
    await expect(loginField(page)).toBeVisible();
    expect(await getVersions(page)).toEqual([2]);
    void silent.close();
  });

  test('a new service worker holds no page, though the site keeps it waiting', async ({ page, request }, testInfo) => {
    const folder = testInfo.outputPath('site');
    release(folder, 1);
    const site = await openSite(folder);
    await visit(page, site.address);
    await request.post(`${site.address}/demo/faults`, { data: { path: '/public/theme', delay: 40_000 } });
    appendFileSync(`${folder}/${WORKER}`, '\n// Another one');
    await page.evaluate(async () => void (await (await navigator.serviceWorker.ready).update()));
    const getState = () => page.evaluate(async () => (await navigator.serviceWorker.ready).active?.state);
    await expect.poll(getState).toBe('activating');
    await page.goto('about:blank');
    await page.goto(site.address, { timeout: 20_000 });
    await expect(loginField(page)).toBeVisible();
    void site.close();
  });

  for (const script of ['infos.routes-', 'settings.js']) {
    test(`a page that is answered in place of ${script} is not kept as that script`, async ({ page }) => {
      const filtre = await openSite(SITE, 0, filtrer(new RegExp(`^/${script}`), 200));
      await page.goto(filtre.address);
      await expect(loginField(page)).toBeEnabled();
      // The worker has asked for all files, or has given up.
      await page.evaluate(async () => {
        const { installing } = await navigator.serviceWorker.register('vek-worker.js');
        while (installing?.state === 'installing') await new Promise((suite) => (installing.onstatechange = suite));
      });
      await filtre.close();
      const site = await filtre.reopen();
      await page.goto('about:blank');
      await page.goto(`${site.address}/#/info-utiles/mentions-legales`);
      await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mentions légales');
      expect(await page.evaluate('typeof settings')).toBe('object');
      await site.close();
    });
  }

  test('the page of a filter, which may ask for a click, is seen, and that of a planned closure', async ({ page }) => {
    let site = await openSite();
    await visit(page, site.address);
    for (const status of [403, 451, 511, 503]) {
      await site.close();
      site = await site.reopen(filtrer(/^\/$/, status));
      await page.goto('about:blank');
      await page.goto(`${site.address}/#/connexion`);
      await expect(page.getByRole('heading'), `${status}`).toHaveText('Accès filtré');
    }
    await site.close();
  });

  for (const [name, status] of [
    ['answers an error', 502],
    ['is silent', undefined],
  ] as const) {
    test(`where a site ${name}, the application opens all the same`, async ({ page }) => {
      const site = await openSite();
      await visit(page, site.address);
      await site.close();
      const ill = createHttpServer((_request, answer) => void (status && answer.writeHead(status).end('Bad Gateway')));
      await new Promise<void>((resolve) => ill.listen(Number(new URL(site.address).port), '127.0.0.1', resolve));
      await page.goto('about:blank');
      await page.goto(`${site.address}/#/connexion`);
      await expect(status ? page.getByRole('alert') : loginField(page)).toBeVisible();
      ill.closeAllConnections();
      ill.close();
    });
  }
});

test.describe('in an old browser', () => {
  test.use({ userAgent: 'Mozilla/5.0 (Windows NT 6.1; Trident/7.0; rv:11.0) like Gecko' });

  test('the saver learns which ones will do', async ({ page }) => {
    await page.goto('/#/connexion');
    await expect(page).toHaveURL(/\/unsupported_browser\.html$/);
    await expect(page.locator('#setup')).toContainText('Windows (version 6.1) et le navigateur Internet Explorer');
    await expectAccessible(page);
  });
});

test.describe('on an old iPhone', () => {
  test.use({
    userAgent:
      'Mozilla/5.0 (iPhone; CPU iPhone OS 15_8 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) CriOS/118',
  });

  test('the saver learns that only a newer system will do', async ({ page }) => {
    await page.goto('/#/connexion');
    await expect(page.getByRole('alert')).toHaveText(/Mettez-le à jour dans Réglages/);
    await expect(page.getByText('Installer un autre navigateur')).toBeHidden();
    await expectAccessible(page);
  });
});

test('browsers are told apart by name and version', async ({ page }) => {
  const safari = (version: string) => `AppleWebKit/605.1.15 (KHTML, like Gecko)${version}`;
  const chrome = (version: string) => `AppleWebKit/537.36 (KHTML, like Gecko) ${version}`;
  const agents: Record<string, boolean> = {
    'Mozilla/5.0 (compatible; MSIE 10.0; Windows NT 6.2; Trident/6.0)': false,
    [`Mozilla/5.0 (Windows NT 10.0) ${chrome('Chrome/109.0.0.0 Safari/537.36')}`]: false,
    [`Mozilla/5.0 (Windows NT 10.0) ${chrome('Chrome/110.0.0.0 Safari/537.36')}`]: true,
    [`Mozilla/5.0 (X11; Linux x86_64) ${chrome('HeadlessChrome/147.0.0.0 Safari/537.36')}`]: true,
    [`Mozilla/5.0 (Windows NT 10.0) ${chrome('Chrome/51.0.2704.79 Safari/537.36 Edge/14.14393')}`]: false,
    [`Mozilla/5.0 (Windows NT 10.0) ${chrome('Chrome/120.0.0.0 Safari/537.36 Edg/120.0.0.0')}`]: true,
    'Mozilla/5.0 (X11; Linux x86_64; rv:109.0) Gecko/20100101 Firefox/114.0': false,
    'Mozilla/5.0 (X11; Linux x86_64; rv:109.0) Gecko/20100101 Firefox/115.0': true,
    [`Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${safari(' Version/16.0 Safari/605.1.15')}`]: true,
    [`Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${safari(' Version/15.6 Safari/605.1.15')}`]: false,
    'Lynx/2.8.9rel.1 libwww-FM/2.14': false,
    // The web views of the phone app: Android, iPhone, iPad.
    [`Mozilla/5.0 (Linux; Android 14; wv) ${chrome('Version/4.0 Chrome/120.0.0.0 Mobile Safari/537.36')}`]: true,
    [`Mozilla/5.0 (iPhone; CPU iPhone OS 17_2 like Mac OS X) ${safari(' Mobile/15E148')}`]: true,
    [`Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${safari('')}`]: true,
  };
  await page.goto('/unsupported_browser.html');
  const verdicts = await page.evaluate((names) => {
    const { isSupportedBrowser } = window as unknown as { isSupportedBrowser(agent: string): boolean };
    return Object.fromEntries(names.map((agent) => [agent, isSupportedBrowser(agent)]));
  }, Object.keys(agents));
  expect(verdicts).toEqual(agents);
});

test('a page that stays blank offers a reload after a minute', async ({ page, baseURL }) => {
  const questions: string[] = [];
  page.on('dialog', async (dialog) => {
    questions.push(dialog.message());
    await dialog.accept();
  });
  await page.clock.install();
  // It has come, and draws nothing.
  const body = 'globalThis.isApplicationThere = true';
  await page.route(/\/main-/, (route) => route.fulfill({ contentType: 'text/javascript', body }));
  // The pages of a developer's own machine are left alone.
  const address = baseURL!.replace('localhost', '127.0.0.1');
  await page.goto(address);

  await page.clock.runFor(59_000);
  expect(questions).toEqual([]);
  await page.unroute(/\/main-/);
  await page.clock.runFor(1_000);
  // The application itself, not the field that stands there before it.
  await expect(page.getByRole('button', { name: 'Identifiant oublié' })).toBeVisible();
  expect(questions).toEqual([expect.stringContaining('Voulez-vous rafraichir la page ?')]);

  await page.clock.runFor(200_000);
  expect(questions).toHaveLength(1);
});

test('a saver logs in though small scripts before the application are lost', async ({ page, demo }) => {
  await page.route(/\/(settings|browser-[\w-]+)\.js$/, (route) => route.abort());
  await logInAs(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
});

test('where the application itself is lost, the page says so at once, and keeps what was typed', async ({
  page,
  demo,
}) => {
  await page.route(/\/main-/, async (route) => {
    await loginField(page).fill('12345678');
    await page.getByRole('button', { name: 'Continuer' }).click();
    await route.fulfill({ status: 502, body: 'Bad Gateway' });
  });
  await page.goto('/');
  await expect(page.getByRole('alert')).toContainText('Le site met du temps à répondre.');
  await expect(loginField(page)).toBeHidden();
  await expectAccessible(page);
  await page.unroute(/\/main-/);
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(loginField(page)).toHaveValue('12345678');
  await page.getByRole('button', { name: 'Continuer' }).click();
  await typeOnKeypad(page, demo, '049527');
});

test('where the application itself hangs for a minute, the page says so, and makes room for it', async ({
  page,
  baseURL,
}) => {
  await page.clock.install();
  const { passer } = await retenir(page, /\/main-/);
  // The pages of a developer's own machine are left alone.
  await page.goto(baseURL!.replace('localhost', '127.0.0.1'), { waitUntil: 'commit' });
  await loginField(page).fill('12345678');
  await page.clock.runFor(60_000);
  await expect(page.getByRole('alert')).toContainText('Le site met du temps à répondre.');
  passer();
  await expect(page.getByRole('button', { name: 'Identifiant oublié' })).toBeVisible();
  await expect(loginField(page)).toHaveValue('12345678');
});

test('a page that the browser prepares while its address is typed starts once it is shown', async ({ page }) => {
  await page.addInitScript(() => Object.defineProperty(document, 'prerendering', { value: true }));
  await page.goto('/');
  await expect(page.locator('app-root')).toBeEmpty();
  await page.evaluate(() => document.dispatchEvent(new Event('prerenderingchange')));
  await expect(page.getByRole('button', { name: 'Identifiant oublié' })).toBeVisible();
});

test('the phone app is offered where the edition has one', async ({ page, baseURL }) => {
  const settings = readFileSync(`${SITE}/settings.js`, 'utf8').replaceAll(
    "tib: ''",
    "tib: 'https://store.example/tib'",
  );
  await page.route('**/settings.js', (route) => route.fulfill({ contentType: 'text/javascript', body: settings }));

  await page.goto(baseURL!.replace('localhost', 'tib.localhost') + '/offline.html');
  await expect(page.locator('#android-link')).toHaveAttribute('href', 'https://store.example/tib');
  await expect(page.locator('#ios-link')).toBeVisible();
  await page.goto(baseURL!.replace('localhost', 'mervel.localhost') + '/offline.html');
  await expect(page.locator('#store-links')).toBeHidden();
});

for (const [name, status, shownAfter] of [
  ['that can not be had', 404, 0],
  ['that never shows the page', 200, 1_000],
] as const) {
  test(`a script of page variants ${name} hides nothing for long`, async ({ page }) => {
    const settings = readFileSync(`${SITE}/settings.js`, 'utf8').replace(
      "variantsUrl: ''",
      "variantsUrl: 'variants.js'",
    );
    await page.route('**/settings.js', (route) => route.fulfill({ contentType: 'text/javascript', body: settings }));
    let asked = 0;
    await page.route('**/variants.js', async (route) => {
      asked++;
      await route.fulfill({ status, contentType: 'text/javascript', body: '' });
    });
    await page.clock.install({ time: 0 });
    await page.clock.pauseAt(1_000);
    await page.goto('/#/connexion');
    const curtain = page.locator('#kameleoonLoadingStyleSheet');
    if (shownAfter) await expect(curtain).toHaveCount(1);
    await page.clock.runFor(shownAfter);
    await expect(curtain).toHaveCount(0);
    await page.clock.resume();
    await expect(loginField(page)).toBeVisible();
    expect(asked).toBe(1);
    for (const secret of ['connexion/pwd-reset/abc', 'sso?authToken=abc', 'connexion?token=abc']) {
      await page.goto('about:blank');
      await page.goto(`/#/${secret}`);
      await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    }
    expect(asked, 'on an address with a token').toBe(1);
  });
}

test('the login page needs less than 200 kB of scripts', async ({ page }) => {
  await page.goto('/#/connexion');
  await expect(loginField(page)).toBeVisible();
  const sizes = await page.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => name.endsWith('.js'))
      .map(({ encodedBodySize }) => encodedBodySize),
  );
  const sum = sizes.reduce((total, size) => total + size, 0);
  expect(sum).toBeGreaterThan(50_000);
  expect(sum).toBeLessThan(200_000);
});

test('a place in a served script leads to its line in the source, by a map that is not on the site', () => {
  expect(globSync('**/*.map', { cwd: SITE })).toEqual([]);
  for (const [script, mot] of [
    ['versement-*.js', 'reloadPlafonds'],
    [WORKER, '/offline.html'],
  ]) {
    const [file] = globSync(script, { cwd: SITE });
    const avant = readFileSync(`${SITE}/${file}`, 'utf8').split(mot)[0].split('\n');
    const map = JSON.parse(readFileSync(`${SITE}/../maps/${file}.map`, 'utf8'));
    const place = new SourceMap(map).findEntry(avant.length - 1, avant.at(-1)!.length);
    if (!('originalSource' in place)) throw new Error(`${file} has no place for ${mot}`);
    const source: string = map.sourcesContent[map.sources.indexOf(place.originalSource)];
    expect(source.split('\n')[place.originalLine]).toContain(mot);
  }
});

test('an order is filled in in one version: another one waits for its end, or begins it anew', async ({
  browser,
}, testInfo) => {
  const folder = testInfo.outputPath('site');
  release(folder, 1);
  const site = await openSite(folder);
  const context = await browser.newContext({ baseURL: site.address });
  const page = await context.newPage();
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Monétaire/ }).check();
  await page.getByLabel('Montant à déplacer').fill('100');
  await goOn(page);
  release(folder, 2);
  const vue = page.waitForResponse(`${site.address}/`);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await (await vue).finished();
  const offre = page.getByRole('status').filter({ hasText: 'Une nouvelle version' });
  await expect(offre).toBeHidden();

  await page.reload();
  await expect(page.getByText("L'application a changé. Rien n'a été envoyé")).toBeVisible();
  await expect(page).toHaveURL(/#\/arbitrage$/);
  await expect(page.getByRole('radio', { name: /Ateliers du Lac/ })).not.toBeChecked();

  release(folder, 1);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.goto('/#/dashboard');
  await expect(offre).toBeVisible();
  await context.close();
  await site.close();
});

for (const [name, limit] of Object.entries({
  'forbids its storage': () => {
    for (const storage of ['localStorage', 'sessionStorage']) {
      const forbid = () => {
        throw new DOMException('Forbidden', 'SecurityError');
      };
      Object.defineProperty(window, storage, { configurable: true, get: forbid });
    }
  },
  'has no room left in its storage': () => {
    Storage.prototype.setItem = () => {
      throw new DOMException('Full', 'QuotaExceededError');
    };
  },
})) {
  test(`a saver logs in where the browser ${name}`, async ({ page, demo }) => {
    await page.addInitScript(limit);
    await logInAs(page, demo);
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  });
}

test('a page whose script does not arrive says so, and opens with a reload', async ({ page }) => {
  await logIn(page);
  await page.route(/\/[\w.-]+\.js$/, (route) => route.abort());
  await page.getByRole('link', { name: /PEE/ }).first().click();
  const notice = page.getByRole('status').filter({ hasText: "n'a pas pu se charger" });
  await expect(notice).toBeVisible();
  await expectAccessible(page);
  await page.unroute(/\/[\w.-]+\.js$/);
  await notice.getByRole('button', { name: 'Actualiser' }).click();
  await expect(page).toHaveURL(/#\/dispositif\//);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('PEE');

  await page.route(/\/[\w.-]+\.js$/, (route) => route.abort());
  await page.goto('/#/customerService');
  await expect(notice).toBeVisible();
  await page.unroute(/\/[\w.-]+\.js$/);
  await page.goto('/#/profil');
  await expect(page.getByRole('heading', { name: 'Mon profil' })).toBeVisible();
  await expect(notice, 'another page is there').toHaveCount(0);
});
