import { chromium, type Browser, type Page } from '@playwright/test';
import fastify, { type FastifyInstance } from 'fastify';
import { logIn } from '../e2e/support.ts';
import { createServer } from '../demo-backend/server.ts';
import { serveSite } from '../demo-backend/site.ts';
import { browserPath } from './browser.ts';
import { build, SITE } from './build.ts';
import { buildEmptyApp } from './empty-app.ts';

/** A phone on a slow network. */
const CPU_SLOWDOWN = 4;
const NETWORK = { offline: false, latency: 150, downloadThroughput: 1_600_000 / 8, uploadThroughput: 750_000 / 8 };
const RUNS = 5;

interface MeasuredPage {
  address: string;
  /** What the saver does before, at full speed: logging in, for instance. */
  before?: (page: Page) => Promise<void>;
}

interface Paints {
  firstPaint: number;
  largestPaint: number;
}

interface Figures extends Paints {
  kB: number;
  scriptKB: number;
}

async function measure(browser: Browser, { address, before }: MeasuredPage): Promise<Figures> {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    serviceWorkers: 'block',
    baseURL: new URL(address).origin,
  });
  const page = await context.newPage();
  await before?.(page);
  await page.goto('about:blank');

  const devTools = await context.newCDPSession(page);
  const scripts = new Set<string>();
  let bytes = 0;
  let scriptBytes = 0;
  devTools.on('Network.responseReceived', ({ requestId, type }) => type === 'Script' && scripts.add(requestId));
  devTools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    bytes += encodedDataLength;
    if (scripts.has(requestId)) scriptBytes += encodedDataLength;
  });
  await devTools.send('Network.enable');
  await devTools.send('Network.setCacheDisabled', { cacheDisabled: true });
  await devTools.send('Network.emulateNetworkConditions', NETWORK);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });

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
  await page.goto(address, { waitUntil: 'networkidle' });
  const paints = await page.evaluate(() => (window as unknown as { paints: Paints }).paints);
  await context.close();
  return { ...paints, kB: bytes / 1000, scriptKB: scriptBytes / 1000 };
}

const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];

async function measureOften(browser: Browser, page: MeasuredPage): Promise<Figures> {
  const runs: Figures[] = [];
  for (let run = 0; run < RUNS; run++) runs.push(await measure(browser, page));
  const figure = (name: keyof Figures) => median(runs.map((run) => run[name]));
  return {
    firstPaint: figure('firstPaint'),
    largestPaint: figure('largestPaint'),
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
  Dashboard: { address: `${site}/#/dashboard`, before: logIn },
};

function report(name: string, { firstPaint, largestPaint, kB, scriptKB }: Figures) {
  const time = (value: number, reference: number) =>
    `${Math.round(value)} ms (x ${(value / reference).toFixed(1)})`.padEnd(16);
  console.log(
    name.padEnd(18),
    `first paint ${time(firstPaint, empty.firstPaint)}`,
    `largest paint ${time(largestPaint, empty.largestPaint)}`,
    `transferred ${Math.round(kB)} kB, scripts ${Math.round(scriptKB)} kB`,
  );
}

const browser = await chromium.launch({ executablePath: await browserPath() });
const empty = await measureOften(browser, { address: await listen(emptyApp) });
report('Empty application', empty);
for (const [name, page] of Object.entries(PAGES)) report(name, await measureOften(browser, page));
await browser.close();
await Promise.all([app.close(), emptyApp.close()]);
