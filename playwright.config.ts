import { defineConfig } from '@playwright/test';
import { getAvanceTests } from './demo-backend/commun/horloge.ts';
import { browserPath } from './tools/browser.ts';

if (!process.env.AVANCE) {
  const { NODE_OPTIONS = '' } = process.env;
  // For the workers, from their first module on, and for their pages.
  process.env.AVANCE = String(getAvanceTests());
  process.env.NODE_OPTIONS = `${NODE_OPTIONS} --import ${new URL('tools/jour.ts', import.meta.url)}`;
}

const executablePath = await browserPath();
const isFirefox = /firefox/i.test(executablePath ?? '');

/** Journeys of a saver, in a real browser, against the built application; each worker has a back end of its own. */
export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.journey.ts',
  // They run in `vitest`, without a browser.
  grepInvert: /@jsdom/,
  fullyParallel: true,
  // Browsers have threads of their own: with as many workers as cores it takes as long.
  workers: '75%',
  forbidOnly: !!process.env.CI,
  // Nobody is there to look at what failed once on a busy machine; `npm test` names it all the same.
  retries: process.env.CI ? 1 : 0,
  reporter: [['list']],
  // The back ends print the codes that they send.
  quiet: true,
  timeout: 120_000,
  // On a busy machine the first page alone can take ten seconds.
  expect: { timeout: 20_000 },
  use: {
    actionTimeout: 20_000,
    locale: 'fr-FR',
    timezoneId: 'Europe/Paris',
    // Calls reach the back end, and its list of requests, without a worker in between.
    serviceWorkers: 'block',
    // What fades in has its colours at once.
    contextOptions: { reducedMotion: 'reduce' },
    viewport: { width: 390, height: 844 },
    ...(isFirefox && { browserName: 'firefox', channel: 'moz-firefox' }),
    launchOptions: {
      executablePath,
      // A page that a journey has changed may still call this machine. None lives long enough to be worth a compiler.
      args: isFirefox
        ? []
        : ['--disable-features=LocalNetworkAccessChecks', '--js-flags=--no-opt,--no-maglev,--max-lazy'],
      // What Playwright does not ask of Firefox: `reducedMotion`, and that Back loads another document anew.
      firefoxUserPrefs: { 'ui.prefersReducedMotion': 1, 'browser.sessionhistory.max_total_viewers': 0 },
    },
    // It doubles the work of each journey: `--trace on` shows one that fails.
    trace: 'on-first-retry',
  },
});
