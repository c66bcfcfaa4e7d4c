import { vi } from 'vitest';

/** It is that day before any other module asks which one it is. */
export const AUJOURDHUI = Date.parse('2027-03-10T09:00:00Z');
vi.useFakeTimers({ toFake: ['Date'], now: AUJOURDHUI });
