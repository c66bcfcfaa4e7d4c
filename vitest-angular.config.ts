import { defineConfig } from 'vitest/config';

/**
 * Tests of the application: `ng test` adds the compiler and the DOM. Each file has a window of its own; `vmThreads` reads what
 * windows are made of once for each worker.
 */
export default defineConfig({ test: { env: { TZ: 'Europe/Paris' }, pool: 'vmThreads', testTimeout: 30_000 } });
