import { defineConfig } from 'vitest/config';
import { getAvanceTests } from './demo-backend/horloge.ts';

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

export default defineConfig({
  test: {
    projects: [
      {
        // The demo back end and the tools, which run in Node.
        test: {
          name: 'node',
          include: ['demo-backend/**/*.test.ts', 'tools/**/*.test.ts'],
          env: { ...env, AVANCE: String(getAvanceTests()) },
          setupFiles: 'tools/jour.ts',
          testTimeout: 20_000,
        },
      },
      {
        // The application against the demo back end, without a browser.
        plugins: [sansDessin],
        resolve: { tsconfigPaths: true },
        define: { VEK_BACK_END: '""', VEK_BASIC_AUTH: '""' },
        test: { name: 'hasard', include: ['e2e/**/*.test.ts'], environment: './e2e/hasard/page.ts', env },
      },
    ],
  },
});
