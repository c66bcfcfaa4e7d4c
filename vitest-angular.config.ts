import { defineConfig } from 'vitest/config';

/** Tests of the application: `ng test` adds the compiler and the DOM. */
export default defineConfig({ test: { env: { TZ: 'Europe/Paris' }, testTimeout: 30_000 } });
