import { join } from 'node:path';

/** Where the production site is built. */
export const SITE = join(import.meta.dirname, '../dist/vek');
