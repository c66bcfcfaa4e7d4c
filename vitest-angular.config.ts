import { defineConfig } from 'vitest/config';

/** Tests of the application: `ng test` adds the compiler and the DOM. Each file has a window of its own, in a process that stays. */
export default defineConfig({ test: { env: { TZ: 'Europe/Paris' }, testTimeout: 60_000, pool: 'vmForks' } });
