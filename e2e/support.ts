import AxeBuilder from '@axe-core/playwright';
import { test as base, expect, type Page } from '@playwright/test';
import type { Fault, ReceivedRequest } from '../demo-backend/demo.ts';
import type { Saver } from '../demo-backend/savers/index.ts';

type PartialDeep<T> = { [K in keyof T]?: T[K] extends object ? PartialDeep<T[K]> : T[K] };

/** The demo back end, as a journey steers it. */
export interface Demo {
  putSaver(login: string, changes: PartialDeep<Saver>): Promise<void>;
  fault(fault: Fault): Promise<void>;
  repair(): Promise<void>;
  requests(): Promise<ReceivedRequest[]>;
}

export const test = base.extend<{ demo: Demo }>({
  demo: [
    async ({ request }, use) => {
      await request.post('/demo/reset');
      await use({
        putSaver: async (login, changes) => void (await request.put(`/demo/savers/${login}`, { data: changes })),
        fault: async (fault) => void (await request.post('/demo/faults', { data: fault })),
        repair: async () => void (await request.delete('/demo/faults')),
        requests: async () => (await request.get('/demo/requests')).json(),
      });
    },
    { auto: true },
  ],
});

/** No screen keeps anyone out. */
export async function expectAccessible(page: Page) {
  const { violations } = await new AxeBuilder({ page })
    .withTags(['wcag2a', 'wcag2aa', 'wcag21aa', 'wcag22aa'])
    .analyze();
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`)).toEqual([]);
}

export { expect };
