import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { defineConfig } from 'vitest/config';
import { getAvanceTests } from './demo-backend/commun/horloge.ts';
import { dessin } from './e2e/jsdom/dessin.ts';

const env = { TZ: 'Europe/Paris' };

/** Pages whose code runs, and of which nothing is drawn. */
const sansDessin = {
  name: 'sans-dessin',
  enforce: 'pre' as const,
  transform: (code: string, id: string) =>
    id.endsWith('.component.ts')
      ? code.replace(/templateUrl: '.*?'/, "template: ''").replace(/styleUrl: '.*?',/, '')
      : undefined,
};

const ici = (file: string) => join(import.meta.dirname, 'e2e/jsdom', file);

const sansNavigateur = globSync('e2e/*.journey.ts', { cwd: import.meta.dirname }).filter(
  (file) =>
    process.env.TOUT || /^ *it\(|^perdreReponses|@jsdom/m.test(readFileSync(join(import.meta.dirname, file), 'utf8')),
);

/** The day on which journeys begin. */
const jour = { env: { ...env, AVANCE: String(getAvanceTests()) }, setupFiles: 'tools/jour.ts' };
const define = { VEK_BACK_END: '""', VEK_BASIC_AUTH: '""', VEK_COMMIT: '""' };
const environment = './e2e/hasard/page.ts';

export default defineConfig({
  test: {
    globalSetup: ici('dessinateur.ts'),
    projects: [
      {
        // The demo back end and the tools, which run in Node.
        test: {
          name: 'node',
          include: ['demo-backend/**/*.test.ts', 'tools/**/*.test.ts'],
          testTimeout: 20_000,
          hookTimeout: 20_000,
          ...jour,
        },
      },
      {
        // The application against the demo back end, without a browser.
        plugins: [sansDessin],
        resolve: { tsconfigPaths: true },
        define,
        test: { name: 'hasard', include: ['e2e/hasard/hasard.test.ts'], environment, env },
      },
      {
        // The same, drawn.
        plugins: [dessin],
        resolve: { tsconfigPaths: true },
        define,
        test: { name: 'lectures', include: ['e2e/hasard/lectures.test.ts'], environment, env, css: true },
      },
      {
        // Journeys that need no browser.
        plugins: [dessin],
        resolve: {
          tsconfigPaths: true,
          alias: {
            '@playwright/test': ici('playwright.ts'),
            'node:timers/promises': ici('attente.ts'),
            './readable.ts': ici('readable.ts'),
          },
        },
        define,
        test: { name: 'jsdom', include: sansNavigateur, environment, css: true, hookTimeout: 60_000, ...jour },
      },
    ],
  },
});
