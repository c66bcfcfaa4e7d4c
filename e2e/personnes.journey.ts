import { type Page } from '@playwright/test';
import { expect, logIn, logOut, read, test } from './support.ts';

/** Pages, one for each feature. */
const PAGES = [
  'dashboard/echeances',
  'dispositif/PEE501',
  'operations',
  'versement',
  'rachat',
  'arbitrage',
  'upload',
  'divep',
  'simuler-retraite',
  'customerService',
  'actualites',
  'profil/coordonnees',
  'dashboard',
];
const LUCIE = '80123456';

const say = async (page: Page) => `${new URL(page.url()).hash} ${await read(page.locator('body'))}`;

/** All that a page says, once nothing more comes. The notice of a slow one is no part of it. */
async function ecouter(page: Page): Promise<string> {
  let last = '';
  await page.locator('h1').first().waitFor();
  const isDit = async () => last === (last = await say(page)) && !last.includes('Un instant…');
  await expect.poll(isDit, { intervals: [500] }).toBe(true);
  return last;
}

test('a saver finds every page as if nobody had been there before', async ({ page, context, request }) => {
  test.slow();
  await logIn(page, LUCIE);
  const alone: Record<string, string> = {};
  for (const route of PAGES) {
    await page.goto('about:blank');
    await page.goto(`/#/${route}`, { waitUntil: 'networkidle' });
    alone[route] = await ecouter(page);
  }
  await request.post('/demo/reset');

  const tab = await context.newPage();
  await logIn(tab);
  for (const route of PAGES) {
    await tab.goto(`/#/${route}`);
    await ecouter(tab);
  }
  await logOut(tab);
  await logIn(tab, LUCIE);
  for (const route of PAGES) {
    await tab.goto(`/#/${route}`);
    await expect.poll(() => say(tab), route).toBe(alone[route]);
  }
  expect(await tab.evaluate(() => JSON.stringify({ ...sessionStorage, ...localStorage }))).not.toContain('12345678');
});
