import { expect, type Locator, type Page } from '@playwright/test';
import type { Fault } from '../demo-backend/commun/demo.ts';
import type { Demo } from './support.ts';

/** Something that a saver sends once, its last page open. */
export interface Submission {
  page: Page;
  demo: Demo;
  /** The request that carries it. */
  path: RegExp;
  method?: string;
  /** From the last page of a tab to the button that sends. */
  prepare(tab: Page): Promise<Locator>;
}

/** Sends, and resolves with the tab that has to tell the truth. */
type Loss = (submission: Submission) => Promise<Page>;

const fail =
  (fault: Omit<Fault, 'path'>): Loss =>
  async ({ page, demo, path, method = 'POST', prepare }) => {
    const button = await prepare(page);
    await demo.fault({ path: path.source, method, ...fault });
    await button.click();
    return page;
  };

/** The submission is carried out at once; `act` happens before its answer comes, which waits for the repair. */
const meanwhile =
  (act: (page: Page) => Promise<unknown>): Loss =>
  async (submission) => {
    const { page, demo, path } = submission;
    await fail({ delay: 600_000, done: true })(submission);
    await expect.poll(async () => (await demo.sent(path)).length).toBe(1);
    await act(page);
    await demo.repair();
    return page;
  };

/** Every way to lose the answer to a submission, or to send it twice. All but the first leave one at the back end. */
export const LOSSES: Record<string, Loss> = {
  'cut before': fail({ cut: 'before' }),
  'cut after': fail({ cut: 'after' }),
  '500 after it was done': fail({ status: 500, done: true }),
  '502 after it was done': fail({ status: 502, done: true }),
  "a filter's page after it was done": fail({ status: 403, body: '<!doctype html><h1>Accès refusé</h1>', done: true }),
  // The clock of this page is installed before it opens.
  '20 s late': meanwhile((page) => page.clock.runFor(20_000)),
  reload: meanwhile((page) => page.reload()),
  Back: meanwhile((page) => page.goBack()),
  'two clicks': async ({ page, prepare }) => {
    await (await prepare(page)).dblclick();
    return page;
  },
  'two tabs': async ({ page, path, prepare }) => {
    const copy = await copyTab(page);
    const answer = page.waitForResponse(path);
    // A browser draws only the tab in front.
    await page.bringToFront();
    await (await prepare(page)).click();
    await answer;
    await copy.bringToFront();
    await (await prepare(copy)).click();
    return copy;
  },
};

/** Of these a browser has nothing to show. */
export const SANS_NAVIGATEUR = [
  'cut before',
  'cut after',
  '500 after it was done',
  '502 after it was done',
  "a filter's page after it was done",
  '20 s late',
  'reload',
  'Back',
];

/** Where a tab stands, and what it and its browser know. */
export interface Place {
  url: string;
  kept: Record<string, string>[];
}

export const getPlace = async (page: Page): Promise<Place> => ({
  url: page.url(),
  kept: await page.evaluate(() => [{ ...sessionStorage }, { ...localStorage }]),
});

/** A tab that has shown nothing yet stands there too. */
export async function openPlace(tab: Page, { url, kept }: Place) {
  await tab.goto('/offline.html');
  await tab.evaluate(
    (kept) => [sessionStorage, localStorage].forEach((storage, i) => Object.assign(storage, kept[i])),
    kept,
  );
  await tab.goto(url);
  // The copy has loaded its data anew.
  await tab.getByRole('heading', { level: 1 }).waitFor();
  await expect(tab.locator('[aria-busy]')).toHaveCount(0);
}

/** Copies the tab, with all that it keeps. */
export async function copyTab(page: Page): Promise<Page> {
  const copy = await page.context().newPage();
  await openPlace(copy, await getPlace(page));
  return copy;
}
