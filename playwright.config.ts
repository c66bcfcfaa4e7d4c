import { defineConfig } from '@playwright/test';
import { browserPath } from './tools/browser.ts';

const port = Number(process.env.PORT ?? 4300);

/** Journeys of a saver, in a real browser, against the demo back end and the built application. */
export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.journey.ts',
  // One back end keeps one state.
  workers: 1,
  forbidOnly: !!process.env.CI,
  reporter: [['list']],
  timeout: 60_000,
  expect: { timeout: 10_000 },
  use: {
    baseURL: `http://localhost:${port}`,
    locale: 'fr-FR',
    timezoneId: 'Europe/Paris',
    // Calls reach the back end, and its list of requests, without a worker in between.
    serviceWorkers: 'block',
    // What fades in has its colours at once.
    contextOptions: { reducedMotion: 'reduce' },
    viewport: { width: 390, height: 844 },
    launchOptions: { executablePath: await browserPath() },
    trace: 'retain-on-failure',
  },
  webServer: {
    command: 'node tools/start.ts --no-build',
    env: { PORT: String(port) },
    port,
    reuseExistingServer: !process.env.CI,
  },
});
