import { chromium, type Browser, type Page } from '@playwright/test';
import fastify, { type FastifyInstance } from 'fastify';
import { logIn, typeOnKeypad } from '../e2e/support.ts';
import { createServer } from '../demo-backend/server.ts';
import { serveSite } from '../demo-backend/site/site.ts';
import { browserPath } from './browser.ts';
import { build } from './build.ts';
import { buildEmptyApp } from './empty-app.ts';
import { SITE } from './site.ts';

/** A phone on a slow network. */
const CPU_SLOWDOWN = 4;
const NETWORK = { offline: false, latency: 150, downloadThroughput: 1_600_000 / 8, uploadThroughput: 750_000 / 8 };
const RUNS = 5;
const PHONE = { width: 390, height: 844 };
/** The saver with a large account. */
const LARGE = '78123456';

interface MeasuredPage {
  address: string;
  /** Steps before the measured one, at full speed: logging in, for instance. */
  before?: (page: Page) => Promise<void>;
}

interface Paints {
  firstPaint: number;
  largestPaint: number;
}

interface Figures extends Paints {
  roundTrips: number;
  kB: number;
  scriptKB: number;
}

/** How many requests had to wait for one another, from then on. */
const countRoundTrips = (page: Page, from = 0, to = Infinity) =>
  page.evaluate(
    ([from, to]) => {
      const requests = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      let count = 0;
      for (const { startTime, responseEnd } of requests.sort((a, b) => a.responseEnd - b.responseEnd)) {
        if (startTime < from || responseEnd > to) continue;
        count++;
        from = responseEnd;
      }
      return count;
    },
    [from, to],
  );

/** The service worker asks by itself: its network is slow too. */
async function slowDownWorkers(browser: Browser) {
  const devTools = await browser.newBrowserCDPSession();
  const { targetInfos } = await devTools.send('Target.getTargets');
  const message = JSON.stringify({ id: 1, method: 'Network.emulateNetworkConditions', params: NETWORK });
  for (const { targetId } of targetInfos.filter(({ type }) => type === 'service_worker')) {
    const { sessionId } = await devTools.send('Target.attachToTarget', { targetId });
    await devTools.send('Target.sendMessageToTarget', { sessionId, message });
  }
}

/** The phone and its network are slow from then on. */
async function slowDown(page: Page) {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Network.enable');
  await devTools.send('Network.emulateNetworkConditions', NETWORK);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  return devTools;
}

async function measure(browser: Browser, { address, before }: MeasuredPage): Promise<Figures> {
  const context = await browser.newContext({
    viewport: PHONE,
    serviceWorkers: before ? 'allow' : 'block',
    baseURL: new URL(address).origin,
  });
  const page = await context.newPage();
  await before?.(page);

  const devTools = await slowDown(page);
  await slowDownWorkers(browser);
  const scripts = new Set<string>();
  let bytes = 0;
  let scriptBytes = 0;
  devTools.on('Network.responseReceived', ({ requestId, type }) => type === 'Script' && scripts.add(requestId));
  devTools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    bytes += encodedDataLength;
    if (scripts.has(requestId)) scriptBytes += encodedDataLength;
  });
  // Who reloads has kept what the browser and the service worker keep.
  await devTools.send('Network.setCacheDisabled', { cacheDisabled: !before });

  await page.addInitScript(() => {
    const paints = { firstPaint: NaN, largestPaint: NaN };
    Object.assign(window, { paints });
    new PerformanceObserver((list) => {
      paints.largestPaint = list.getEntries().at(-1)!.startTime;
    }).observe({ type: 'largest-contentful-paint', buffered: true });
    new PerformanceObserver((list) => {
      paints.firstPaint = list.getEntries()[0].startTime;
    }).observe({ type: 'paint', buffered: true });
  });
  // Savers reload a page in its own tab; a new one starts colder.
  if (before) await page.reload({ waitUntil: 'networkidle' });
  else await page.goto(address, { waitUntil: 'networkidle' });
  // The last drawing may come after the last answer.
  await page.waitForTimeout(1500);
  const paints = await page.evaluate(() => (window as unknown as { paints: Paints }).paints);
  const roundTrips = await countRoundTrips(page, 0, paints.largestPaint);
  await context.close();
  return { ...paints, roundTrips, kB: bytes / 1000, scriptKB: scriptBytes / 1000 };
}

/** A home that was seen once has its texts in the tab, and its scripts in the browser. */
async function openHome(page: Page) {
  await logIn(page);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await page.waitForLoadState('networkidle');
}

/** From the accepted login to the drawn cards: ms and round trips. */
async function measureLogin(browser: Browser, username: string): Promise<{ time: number; roundTrips: number }> {
  const context = await browser.newContext({ viewport: PHONE, serviceWorkers: 'block', baseURL: site });
  const page = await context.newPage();
  await page.goto('/#/connexion');
  await page.getByLabel('Identifiant').fill(username);
  await page.getByRole('button', { name: 'Continuer' }).click();
  const keypad = async () => (await page.request.get('/demo/keypad')).text();
  await typeOnKeypad(page, { keypad }, '049527');
  await slowDown(page);
  // The page notes the time itself: a look from outside comes up to half a second late.
  const drawn = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const look = () =>
          document.querySelector('app-cartes') ? resolve(performance.now()) : requestAnimationFrame(look);
        look();
      }),
  );
  await page.getByRole('button', { name: 'Me connecter', exact: true }).click();
  const end = await drawn;
  const accepted = await page.evaluate(() => {
    const requests = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    return requests.find(({ name }) => name.endsWith('/public/login/virtualKeyboard'))!.responseEnd;
  });
  const time = end - accepted;
  const roundTrips = await countRoundTrips(page, accepted, end);
  await context.close();
  return { time, roundTrips };
}

/** From a link on the home to the page that it opens for the first time, in ms. */
async function measureOpening(browser: Browser, path: string): Promise<number> {
  const context = await browser.newContext({ viewport: PHONE, serviceWorkers: 'block', baseURL: site });
  const page = await context.newPage();
  await logIn(page);
  await slowDown(page);
  await page.locator('app-cartes').first().waitFor();
  // The home is read.
  await page.waitForTimeout(5000);
  const time = await page.evaluate(
    (path) =>
      new Promise<number>((resolve) => {
        const start = performance.now();
        const home = document.querySelector('h1');
        const look = () => {
          const title = document.querySelector('main h1');
          const isDrawn = title && title !== home && !document.querySelector('main [aria-busy]');
          if (isDrawn) resolve(performance.now() - start);
          else requestAnimationFrame(look);
        };
        location.hash = path;
        look();
      }),
    path,
  );
  await context.close();
  return time;
}

/** The longest frame while 600 funds are sorted and scrolled, in ms. */
async function measureFrames(browser: Browser): Promise<number> {
  const page = await browser.newPage({ viewport: PHONE, serviceWorkers: 'block', baseURL: site });
  await logIn(page, LARGE);
  await page.goto('/#/dispositif/GRAND0');
  await page
    .getByRole('link', { name: /^Fonds n°/ })
    .nth(599)
    .waitFor({ state: 'attached' });
  await page.waitForTimeout(1000);
  // Looking for a button among 600 links takes longer than the frames that are measured. One of them names its order too.
  const keys = await Promise.all(
    [/^Montant/, /^Risque/].map((name) => page.getByRole('button', { name }).elementHandle()),
  );
  await page.evaluate(() => {
    const frames = { longest: 0 };
    Object.assign(window, { frames });
    let last = performance.now();
    const next = (now: number) => {
      frames.longest = Math.max(frames.longest, now - last);
      last = now;
      requestAnimationFrame(next);
    };
    requestAnimationFrame(next);
  });
  for (const key of [0, 1, 1, 1]) {
    await keys[key]!.click();
    await page.waitForTimeout(200);
  }
  for (let step = 0; step < 40; step++) {
    await page.mouse.wheel(0, 900);
    await page.waitForTimeout(30);
  }
  const longest = await page.evaluate(() => (window as unknown as { frames: { longest: number } }).frames.longest);
  await page.close();
  return longest;
}

/** From a tick among 600 funds to the frame that shows it, in ms. */
async function measureTick(browser: Browser): Promise<number> {
  const page = await browser.newPage({ viewport: PHONE, serviceWorkers: 'block', baseURL: site });
  await logIn(page, LARGE);
  await page.goto('/#/arbitrage');
  await page.getByRole('radio').first().check();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.locator('input[name=source]').nth(599).waitFor({ state: 'attached' });
  await page.waitForLoadState('networkidle');
  await slowDown(page);
  const times = await page.evaluate(async () => {
    const times: number[] = [];
    for (const fund of [...document.querySelectorAll<HTMLInputElement>('input[name=source]')].slice(1, 10)) {
      const start = performance.now();
      fund.click();
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
      times.push(performance.now() - start);
    }
    return times;
  });
  await page.close();
  return median(times);
}

const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];

async function measureOften(browser: Browser, page: MeasuredPage): Promise<Figures> {
  const runs: Figures[] = [];
  for (let run = 0; run < RUNS; run++) runs.push(await measure(browser, page));
  const figure = (name: keyof Figures) => median(runs.map((run) => run[name]));
  return {
    firstPaint: figure('firstPaint'),
    largestPaint: figure('largestPaint'),
    roundTrips: figure('roundTrips'),
    kB: figure('kB'),
    scriptKB: figure('scriptKB'),
  };
}

const listen = (app: FastifyInstance) => app.listen({ port: 0, host: '127.0.0.1' });

if (!process.argv.includes('--no-build')) await build();
const { app } = await createServer();
const emptyApp = fastify();
serveSite(app, SITE);
serveSite(emptyApp, await buildEmptyApp());
const site = await listen(app);

const PAGES: Record<string, MeasuredPage> = {
  'Login page': { address: `${site}/#/connexion` },
  'Reloaded home': { address: `${site}/#/dashboard`, before: openHome },
};

function report(name: string, { firstPaint, largestPaint, roundTrips, kB, scriptKB }: Figures) {
  const time = (value: number, reference: number) =>
    `${Math.round(value)} ms (x ${(value / reference).toFixed(1)})`.padEnd(16);
  console.log(
    name.padEnd(18),
    `first paint ${time(firstPaint, empty.firstPaint)}`,
    `largest paint ${time(largestPaint, empty.largestPaint)}`,
    `round trips ${roundTrips}`,
    // After a reload the service worker asks, whose answers nobody weighs.
    scriptKB ? `transferred ${Math.round(kB)} kB, scripts ${Math.round(scriptKB)} kB` : '',
  );
}

const browser = await chromium.launch({ executablePath: await browserPath() });
const empty = await measureOften(browser, { address: await listen(emptyApp) });
report('Empty application', empty);
for (const [name, page] of Object.entries(PAGES)) report(name, await measureOften(browser, page));
for (const [name, username] of [
  ['usual account', '12345678'],
  ['large account', LARGE],
]) {
  const runs: Awaited<ReturnType<typeof measureLogin>>[] = [];
  for (let run = 0; run < RUNS; run++) runs.push(await measureLogin(browser, username));
  const time = Math.round(median(runs.map((run) => run.time)));
  const roundTrips = median(runs.map((run) => run.roundTrips));
  console.log(`From the accepted login to the drawn plans, ${name}: ${time} ms, ${roundTrips} round trips`);
}
for (const path of ['/versement', '/rachat', '/profil']) {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) times.push(await measureOpening(browser, path));
  console.log(`From the home to ${path}, the first time: ${Math.round(median(times))} ms`);
}
console.log(
  `600 funds sorted and scrolled, at full speed: longest frame ${Math.round(await measureFrames(browser))} ms`,
);
console.log(`A tick among 600 funds: ${Math.round(await measureTick(browser))} ms`);
await browser.close();
await Promise.all([app.close(), emptyApp.close()]);
