import { defineConfig } from 'vitest/config';

/** Tests of the demo back end and of the tools, which run in Node. */
export default defineConfig({
  test: {
    include: ['demo-backend/**/*.test.ts', 'tools/**/*.test.ts'],
    env: { TZ: 'Europe/Paris' },
    testTimeout: 20_000,
  },
});
